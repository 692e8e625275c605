namespace Stage;

/// <summary>Passes by number, each with states, tags and keywords; variants compile when first drawn.</summary>
public sealed class Shader : StageObject
{
    /// <summary>By the shader's own name; none when no content has it.</summary>
    public static Shader? Find(string name) => throw new NotImplementedException();

    /// <summary>The same number for the same name, for the whole run.</summary>
    public static int PropertyToId(string name) => throw new NotImplementedException();
    public static string IdToProperty(int id) => throw new NotImplementedException();

    public bool IsSupported => throw new NotImplementedException();
    public int PassCount => throw new NotImplementedException();
    public bool HasProperty(int id) => throw new NotImplementedException();

    public static void SetGlobalFloat(int id, float value) => throw new NotImplementedException();
    public static void SetGlobalVector(int id, Vector4 value) => throw new NotImplementedException();
    public static void SetGlobalColor(int id, Color value) => throw new NotImplementedException();
    public static void SetGlobalMatrix(int id, Matrix4x4 value) => throw new NotImplementedException();
    public static void SetGlobalTexture(int id, Texture? value) => throw new NotImplementedException();
    public static float GetGlobalFloat(int id) => throw new NotImplementedException();
    public static Vector4 GetGlobalVector(int id) => throw new NotImplementedException();
    public static Matrix4x4 GetGlobalMatrix(int id) => throw new NotImplementedException();
    public static Texture? GetGlobalTexture(int id) => throw new NotImplementedException();
    public static void EnableKeyword(string name) => throw new NotImplementedException();
    public static void DisableKeyword(string name) => throw new NotImplementedException();
    public static bool IsKeywordEnabled(string name) => throw new NotImplementedException();
}

/// <summary>A shader with values. A value is looked for in the draw's own block, then here, then among the global ones.</summary>
public sealed class SceneMaterial : StageObject
{
    public SceneMaterial(Shader shader) => Shader = shader;
    public SceneMaterial(SceneMaterial source) : this(source.Shader) => CopyPropertiesFrom(source);

    public Shader Shader { get; set; }
    public int RenderQueue { get; set; } = -1;
    /// <summary>Replaces what the shader says about the stencil. Masks use it.</summary>
    public Graphics.StencilState? Stencil { get; set; }
    /// <summary>Channels that may be written: bits 1 red, 2 green, 4 blue, 8 alpha. A mask's hidden graphic writes none.</summary>
    public int ColorMask { get; set; } = 15;
    public Color Color { get => GetColor(Shader.PropertyToId("_Color")); set => SetColor(Shader.PropertyToId("_Color"), value); }
    public Texture? MainTexture { get => GetTexture(Shader.PropertyToId("_MainTex")); set => SetTexture(Shader.PropertyToId("_MainTex"), value); }

    public bool HasProperty(int id) => throw new NotImplementedException();
    public void SetFloat(int id, float value) => throw new NotImplementedException();
    public void SetInt(int id, int value) => SetFloat(id, value);
    public void SetVector(int id, Vector4 value) => throw new NotImplementedException();
    public void SetColor(int id, Color value) => throw new NotImplementedException();
    public void SetMatrix(int id, Matrix4x4 value) => throw new NotImplementedException();
    public void SetTexture(int id, Texture? value) => throw new NotImplementedException();
    public float GetFloat(int id) => throw new NotImplementedException();
    public int GetInt(int id) => (int)GetFloat(id);
    public Vector4 GetVector(int id) => throw new NotImplementedException();
    public Color GetColor(int id) => throw new NotImplementedException();
    public Matrix4x4 GetMatrix(int id) => throw new NotImplementedException();
    public Texture? GetTexture(int id) => throw new NotImplementedException();

    public void SetFloat(string name, float value) => SetFloat(Shader.PropertyToId(name), value);
    public void SetVector(string name, Vector4 value) => SetVector(Shader.PropertyToId(name), value);
    public void SetColor(string name, Color value) => SetColor(Shader.PropertyToId(name), value);
    public void SetTexture(string name, Texture? value) => SetTexture(Shader.PropertyToId(name), value);
    public float GetFloat(string name) => GetFloat(Shader.PropertyToId(name));
    public Vector4 GetVector(string name) => GetVector(Shader.PropertyToId(name));
    public Color GetColor(string name) => GetColor(Shader.PropertyToId(name));
    public Texture? GetTexture(string name) => GetTexture(Shader.PropertyToId(name));

    public string[] Keywords { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public void EnableKeyword(string name) => throw new NotImplementedException();
    public void DisableKeyword(string name) => throw new NotImplementedException();
    public bool IsKeywordEnabled(string name) => throw new NotImplementedException();
    public void CopyPropertiesFrom(SceneMaterial source) => throw new NotImplementedException();
}

/// <summary>Values for a single draw or renderer, which win over the material's.</summary>
public sealed class PropertyBlock
{
    public bool IsEmpty => throw new NotImplementedException();
    public void Clear() => throw new NotImplementedException();
    public void SetFloat(int id, float value) => throw new NotImplementedException();
    public void SetVector(int id, Vector4 value) => throw new NotImplementedException();
    public void SetColor(int id, Color value) => throw new NotImplementedException();
    public void SetMatrix(int id, Matrix4x4 value) => throw new NotImplementedException();
    public void SetTexture(int id, Texture value) => throw new NotImplementedException();
    public float GetFloat(int id) => throw new NotImplementedException();
    public Vector4 GetVector(int id) => throw new NotImplementedException();
    public Texture? GetTexture(int id) => throw new NotImplementedException();
}
