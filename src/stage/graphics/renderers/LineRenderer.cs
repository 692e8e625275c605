using Stage.Graphics;

namespace Stage;

/// <summary>
/// Draws a ribbon through a list of points, turned towards each camera. Its texture runs from the first point to the
/// last.
/// </summary>
public sealed class LineRenderer : GeometryRenderer
{
    private const int MaxPoints = 1 << 20;

    private Vector3[] points = [];

    /// <summary>The points of the line. The array is not copied.</summary>
    public Vector3[] Positions
    {
        get => points;
        set => points = value ?? [];
    }

    [NotAuthored]
    public int PositionCount
    {
        get => points.Length;
        set
        {
            ArgumentOutOfRangeException.ThrowIfGreaterThan(value, MaxPoints);
            Array.Resize(ref points, Math.Max(0, value));
        }
    }

    public Vector3 GetPosition(int index) => points[index];

    public void SetPosition(int index, Vector3 position) => points[index] = position;

    /// <summary>If false, the points are local to the object and move with it.</summary>
    public bool UseWorldSpace { get; set; } = true;

    /// <summary>Joins the last point to the first.</summary>
    public bool Loop { get; set; }
    public float StartWidth { get; set; } = 0.1f;
    public float EndWidth { get; set; } = 0.1f;

    /// <summary>The colours from the first point to the last.</summary>
    public Gradient ColorGradient
    {
        get;
        set => field = value ?? new();
    } = new();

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

    public override void Build(DynamicGeometry geometry, Camera? camera)
    {
        if (points.Length < 2)
            return;
        Matrix4x4 toWorld = ToWorld;
        int last = Loop ? points.Length : points.Length - 1;
        Vector3 At(int i) => toWorld.MultiplyPoint3x4(points[Loop ? (i + last) % last : Math.Clamp(i, 0, last)]);

        float length = 0f;
        for (int i = 1; i <= last; i++)
            length += Vector3.Distance(At(i - 1), At(i));
        Ribbon ribbon = new(geometry);
        float distance = 0f;
        for (int i = 0; i <= last; i++)
        {
            Vector3 point = At(i);
            float fraction = length > 0f ? distance / length : 0f;
            Vector3 across = Ribbon.AcrossCorner(point, point - At(i - 1), At(i + 1) - point, camera);
            float width = Maths.Lerp(StartWidth, EndWidth, fraction);
            ribbon.Add(point, across * width, ColorGradient.Evaluate(fraction), fraction * TextureRepeats);
            distance += Vector3.Distance(point, At(i + 1));
        }
    }
}
