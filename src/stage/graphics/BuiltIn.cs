namespace Stage.Graphics;

/// <summary>The built-in textures, meshes and materials of one host.</summary>
internal sealed class BuiltIn
{
    /// <summary>Pass indices of the <see cref="Copy"/> material.</summary>
    public const int CopyPass = 0;
    public const int EncodePass = 1;
    public const int DecodePass = 2;
    public const int EncodeForEdgesPass = 3;

    private readonly ShaderLibrary shaders;
    private readonly Dictionary<SceneShape, Mesh> shapes = [];

    public BuiltIn(ShaderLibrary shaders)
    {
        this.shaders = shaders;
        Copy = new(shaders.Need("Hidden/Copy"));
        Ui = new(shaders.Need("UI/Default"));
        Sprite = new(shaders.Need("Sprites/Default"));
        Sky = new(shaders.Need("Stage/Sky"));
    }

    public Texture2D White { get; } = Plain("White", Color.White);
    public Texture2D Black { get; } = Plain("Black", Color.Black);
    public Texture2D LinearGray { get; } = Plain("LinearGray", Color.Gray, true);
    public Texture2D FlatNormals { get; } = Plain("FlatNormals", new(0.5f, 0.5f, 1f), true);

    /// <summary>What a shader reads from a texture array that is not set.</summary>
    public TextureArray GrayLayer => field == null ? field = new(LinearGray, 1, 1) : field;

    /// <summary>A quad that covers the whole render target when drawn with identity matrices.</summary>
    public Mesh FullScreen { get; } = Mesh.Quad(2f, 2f);

    /// <summary>The error shader, drawn in place of one that does not compile.</summary>
    public Shader Broken => shaders.Need("Hidden/Broken");

    public SceneMaterial Copy { get; }
    public SceneMaterial Ui { get; }
    public SceneMaterial Sprite { get; }
    public SceneMaterial Sky { get; }
    public SceneMaterial Panorama => field == null ? field = new(shaders.Need("Hidden/Panorama")) : field;
    public SceneMaterial Particle => field == null ? field = new(shaders.Need("Particles/Blended")) : field;

    /// <summary>What ready-made objects are painted with.</summary>
    public SceneMaterial Surface =>
        field == null ? field = new(shaders.Need("Stage/Lit")) { Color = new(0.75f, 0.75f, 0.75f) } : field;

    /// <summary>Returns the mesh that all ready-made objects of one shape share.</summary>
    public Mesh MeshOf(SceneShape shape)
    {
        Mesh? mesh = shapes.GetValueOrDefault(shape);
        return mesh != null ? mesh : shapes[shape] = Mesh.Of(shape);
    }

    private static Texture2D Plain(string name, Color color, bool linear = false)
    {
        Texture2D texture = new(4, 4, TextureFormat.Rgba8, false, linear) { Name = name };
        texture.Raw.Fill(color);
        return texture;
    }
}
