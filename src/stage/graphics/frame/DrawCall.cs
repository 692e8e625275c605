namespace Stage.Graphics;

/// <summary>One draw of triangles: of a mesh, of a part of a canvas, or of gathered sprites.</summary>
internal struct DrawCall
{
    public Mesh? Mesh;
    public int SubMesh;
    public UiDrawing? Canvas;
    public int FirstIndex;
    public int IndexCount;
    public SpriteBatch? Sprites;

    public SceneMaterial Material;

    /// <summary>Draws the material's values with another shader.</summary>
    public Shader? Shader;
    public int Pass;
    public Matrix4x4 Matrix;
    public PropertyBlock? Block;

    /// <summary>Goes before every other "_MainTex".</summary>
    public Texture? MainTexture;

    /// <summary>In the object's own space; nothing outside is drawn.</summary>
    public Rect? Clip;

    /// <summary>
    /// For each bone the way from the mesh as bound into the world; the matrix above then has no say.
    /// </summary>
    public Matrix4x4[]? Bones;
    public ObjectLight Light;

    private static readonly int MainTextureId = Stage.Shader.PropertyToId("_MainTex");
    private static readonly int LightmapId = Stage.Shader.PropertyToId("_Lightmap");

    /// <summary>The texture that this draw, its block or its material gives for a name.</summary>
    public readonly Texture? OwnTexture(int id)
    {
        if (id == MainTextureId && MainTexture != null)
            return MainTexture;
        if (id == LightmapId && Light.Lightmap != null)
            return Light.Lightmap;
        Texture? texture = Block?.Values.Texture(id);
        return texture != null ? texture : Material.Values.Texture(id);
    }
}

/// <summary>Which of a camera's lights reach one object.</summary>
internal struct ObjectLight
{
    public bool IsOutOfSun;

    /// <summary>The sun's shadows that fall on it.</summary>
    public LightShadows Shadows;

    /// <summary>Four bits for each point or spot light: its place in the camera's list, plus one.</summary>
    public uint Near;
    public Texture2D? Lightmap;
    public Vector4 LightmapPlace;
}
