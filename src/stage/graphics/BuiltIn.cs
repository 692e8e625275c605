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
    public SceneMaterial Particle => field == null ? field = new(shaders.Need("Particles/Blended")) : field;

    private static Texture2D Plain(string name, Color color, bool linear = false)
    {
        Texture2D texture = new(4, 4, TextureFormat.Rgba8, false, linear) { Name = name };
        texture.Raw.Fill(color);
        return texture;
    }
}
