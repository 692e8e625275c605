using Stage.Graphics;

namespace Stage;

/// <summary>
/// Draws a band through points, turned towards each camera. Its texture runs from the first point to the last.
/// </summary>
public sealed class LineRenderer : Renderer
{
    private readonly Ribbon ribbon = new();
    private Vector3[] points = [];
    private Mesh? mesh;

    /// <summary>Changing one of them in place needs <see cref="SetPosition"/>.</summary>
    public Vector3[] Positions
    {
        get => points;
        set => points = value ?? [];
    }

    [NotAuthored]
    public int PositionCount
    {
        get => points.Length;
        set => Array.Resize(ref points, Math.Max(0, value));
    }

    public Vector3 GetPosition(int index) => points[index];

    public void SetPosition(int index, Vector3 position) => points[index] = position;

    /// <summary>The points are in the world; otherwise they move with the object.</summary>
    public bool UseWorldSpace { get; set; } = true;

    /// <summary>The last point leads back to the first.</summary>
    public bool Loop { get; set; }
    public float StartWidth { get; set; } = 0.1f;
    public float EndWidth { get; set; } = 0.1f;

    /// <summary>From the first point to the last.</summary>
    public Gradient ColorGradient { get; set; } = new();

    /// <summary>How often the texture repeats over the whole line.</summary>
    public float TextureRepeats { get; set; } = 1f;

    protected override void WhenCreated()
    {
        if (SharedMaterials.Length == 0)
            SharedMaterial = StageHost.Current.Graphics.BuiltIn.Sprite;
    }

    private Matrix4x4 ToWorld => UseWorldSpace ? Matrix4x4.Identity : Node.LocalToWorld;

    public override Bounds Bounds
    {
        get
        {
            if (points.Length == 0)
                return new(Node.Position, Vector3.Zero);
            Matrix4x4 to = ToWorld;
            Vector3 min = to.MultiplyPoint3x4(points[0]);
            Vector3 max = min;
            Vector3 border = Vector3.One * (MathF.Max(StartWidth, EndWidth) * 0.5f);
            foreach (Vector3 point in points)
            {
                Vector3 p = to.MultiplyPoint3x4(point);
                (min, max) = (Vector3.Min(min, p), Vector3.Max(max, p));
            }
            return Bounds.MinMax(min - border, max + border);
        }
    }

    internal override bool Fill(ref DrawCall call, Camera? camera)
    {
        if (points.Length < 2)
            return false;
        if (mesh == null)
            mesh = new() { Name = "Line" };
        Build(camera);
        (call.Mesh, call.Matrix) = (mesh, Matrix4x4.Identity);
        return true;
    }

    private void Build(Camera? camera)
    {
        Matrix4x4 to = ToWorld;
        Vector3[] at = Array.ConvertAll(points, to.MultiplyPoint3x4);
        if (Loop)
            at = [.. at, at[0]];
        float length = 0f;
        float done = 0f;
        for (int i = 1; i < at.Length; i++)
            length += Vector3.Distance(at[i - 1], at[i]);
        ribbon.Clear();
        for (int i = 0; i < at.Length; i++)
        {
            if (i > 0)
                done += Vector3.Distance(at[i - 1], at[i]);
            float share = length > 0f ? done / length : 0f;
            Vector3 before =
                i > 0 ? at[i - 1]
                : Loop ? at[^2]
                : at[i];
            Vector3 after =
                i + 1 < at.Length ? at[i + 1]
                : Loop ? at[1]
                : at[i];
            Vector3 facing =
                camera == null ? Vector3.Forward
                : camera.Orthographic ? camera.Node.Forward
                : at[i] - camera.Node.Position;
            ribbon.Add(
                at[i],
                after - before,
                facing,
                Maths.Lerp(StartWidth, EndWidth, share),
                ColorGradient.Evaluate(share),
                share * TextureRepeats,
                i > 0
            );
        }
        ribbon.Write(mesh!);
    }

    internal override void Released()
    {
        if (mesh != null)
            DestroyNow(mesh);
    }
}
