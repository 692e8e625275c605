/// <summary>
/// One link beam: a quad between two nodes that turns its face to a camera, with two scrolling textures.
/// </summary>
public class LinkEffectData
{
    private static readonly int FirstTex = Shader.PropertyToId("_FirstTex");
    private static readonly int SecondTex = Shader.PropertyToId("_SecondTex");
    private static readonly int FirstTexPlace = Shader.PropertyToId("_FirstTex_ST");
    private static readonly int SecondTexPlace = Shader.PropertyToId("_SecondTex_ST");

    /// <summary>Where no end can be, so that the first frame places the beam.</summary>
    private static readonly Vector3 Nowhere = new(0, -1000, 0);

    public Matrix4x4 matrix = Matrix4x4.Identity;
    public Vector3 lastFromPos = Nowhere;
    public Vector3 lastToPos = Nowhere;
    public SceneNode? fromTrans;
    public SceneNode? toTrans;
    public Camera? camera;

    /// <summary>Belongs to the beam, and is destroyed with it.</summary>
    public SceneMaterial? material;

    /// <summary>Half of the beam's width.</summary>
    public float width = 1f;
    public int layer;
    public bool isShowing = true;

    /// <summary>Offsets per second: x and y for the first texture, z and w for the second.</summary>
    public Vector4 scrollSpeed = new(0, -0.8f, 0, 0.4f);
    public Vector2 firstTilling = new(1, 0.1f);
    public Vector2 secondTilling = new(1, 0.1f);
    public Vector2 firstOffset;
    public Vector2 secondOffset;

    internal bool HasEnds => fromTrans != null && toTrans != null;
    internal bool CanBePlaced => HasEnds && camera != null;
    internal bool HasMoved => fromTrans!.Position != lastFromPos || toTrans!.Position != lastToPos;

    /// <summary>Makes the mesh of a beam: two units across it in x, and two along it in y.</summary>
    internal static Mesh CreateQuad() =>
        new()
        {
            Name = "Link beam",
            Vertices = [new(-1, -1, 0), new(1, -1, 0), new(-1, 1, 0), new(1, 1, 0)],
            Uv = [new(0, 0, 0, 0), new(1, 0, 0, 0), new(0, 1, 0, 0), new(1, 1, 0, 0)],
            Triangles = [0, 1, 2, 1, 3, 2],
        };

    internal void Place()
    {
        lastFromPos = fromTrans!.Position;
        lastToPos = toTrans!.Position;
        Vector3 span = lastToPos - lastFromPos;
        Vector3 along = span.Normalized;
        Vector3 middle = (lastFromPos + lastToPos) / 2f;
        Vector3 toCamera = (camera!.Node.Position - middle).Normalized;
        Vector3 facing = Vector3.Cross(Vector3.Cross(along, toCamera), along);
        // A camera on the beam's own line leaves no side to face, but the quad must still lie along the beam.
        Vector3.OrthoNormalize(ref along, ref facing);
        matrix = Matrix4x4.Trs(middle, Quaternion.LookRotation(facing, along), new(width, span.Length / 2f, 1f));
    }

    /// <summary>Scrolls the textures and submits the beam for this frame.</summary>
    internal void Draw(Mesh? quad)
    {
        if (quad == null || material == null)
            return;
        Scroll(material);
        StageHost.Current.Graphics.DrawMesh(quad, matrix, material, layer);
    }

    private void Scroll(SceneMaterial target)
    {
        bool hasFirst = target.HasProperty(FirstTex);
        bool hasSecond = target.HasProperty(SecondTex);
        if (!hasFirst && !hasSecond)
            return;
        firstOffset += new Vector2(scrollSpeed.X, scrollSpeed.Y) * Time.Delta;
        secondOffset += new Vector2(scrollSpeed.Z, scrollSpeed.W) * Time.Delta;
        if (hasFirst)
            target.SetVector(FirstTexPlace, ScaleAndOffset(firstTilling, firstOffset));
        if (hasSecond)
            target.SetVector(SecondTexPlace, ScaleAndOffset(secondTilling, secondOffset));
    }

    private static Vector4 ScaleAndOffset(Vector2 scale, Vector2 offset) =>
        new(scale.X, scale.Y, offset.X % 1f, offset.Y % 1f);
}
