using System.Collections.Concurrent;
using Stage.Graphics;

namespace Stage;

public enum ShaderPropertyKind
{
    Float,
    Vector,
    Color,
    Texture,
}

/// <summary>A value that a shader declares for its materials.</summary>
/// <param name="Default">The value of a material that does not set it. It is zero for a texture.</param>
public readonly record struct ShaderProperty(string Name, ShaderPropertyKind Kind, Vector4 Default);

/// <summary>A shader with its passes, tags and keywords. Variants are compiled when they are first drawn.</summary>
public sealed class Shader : StageObject
{
    [PerProcess]
    private static readonly ConcurrentDictionary<string, int> Ids = new();

    [PerProcess]
    private static readonly ConcurrentDictionary<int, string> Names = new();

    [PerProcess]
    private static int lastId;

    /// <summary>The place of a shader's compiled variants, which all shaders with the same text share.</summary>
    internal sealed class Compilation
    {
        public Graphics.GpuCopy? OnGpu;
    }

    internal ShaderText? Text { get; }
    internal Compilation Compiled { get; private set; } = new();

    /// <summary>
    /// Parses a shader file. If that fails, the reason is logged and the shader draws as the error shader.
    /// </summary>
    public Shader(string code, string file)
    {
        Name = file;
        try
        {
            Text = new(code, file);
            Name = Text.Name;
        }
        catch (FormatException error)
        {
            DebugLog.Error($"A shader cannot be read. {error.Message}");
        }
    }

    internal Shader(ShaderText? text) => Text = text;

    internal override Shader Copy() => CopyMembersTo(new Shader(Text));

    /// <summary>Finds a shader by the name that it declares. Returns null if there is none.</summary>
    public static Shader? Find(string name) => World.Shaders.Find(name);

    /// <summary>Returns the id of a property name, which stays the same for the life of the process.</summary>
    public static int PropertyToId(string name) =>
        Ids.GetOrAdd(
            name,
            static name =>
            {
                int id = Interlocked.Increment(ref lastId);
                Names[id] = name;
                return id;
            }
        );

    public static string IdToProperty(int id) => Names.GetValueOrDefault(id, "");

    /// <summary>
    /// False if the pragmas are invalid, the first pass does not compile, or any variant has failed to compile.
    /// </summary>
    public bool IsSupported => Text is { IsBroken: false } && World.Device.Compiles(this);

    public int PassCount => Text?.Passes.Count ?? 0;
    public int RenderQueue => Text?.Queue ?? 2000;

    public string GetTag(string name) => Text?.Tags.GetValueOrDefault(name) ?? "";

    public string GetPassLightMode(int pass) => Text?.Passes.ElementAtOrDefault(pass)?.LightMode ?? "";

    public bool HasProperty(int id) => Text?.Properties.ContainsKey(id) == true;

    /// <summary>Returns the properties that the shader declares, in their order there.</summary>
    public ShaderProperty[] GetProperties() => [.. Text?.Declared ?? []];

    /// <summary>
    /// Compiles all passes now, so that their first draw does not stall a frame. Each combination of keywords is a
    /// program of its own.
    /// </summary>
    /// <param name="keywords">
    /// All that will be on, including global ones and those that a draw sets, like "SKINNED". By default only the global
    /// ones are.
    /// </param>
    public void WarmUp(string[]? keywords = null)
    {
        if (Text is null)
            return;
        ulong mask = keywords is null
            ? Text.Keywords.Among(World.Globals.Keywords)
            : Text.Keywords.Named([.. keywords]);
        for (int pass = 0; pass < PassCount; pass++)
            World.Device.Compiles(this, pass, mask);
    }

    /// <summary>
    /// Whether the code has a value of that name, which need not be a property: a material may override a global.
    /// </summary>
    internal bool Mentions(string name) => Text is null || Text.Mentions(name, World.Shaders);

    internal int FindPass(string lightMode, int from = 0)
    {
        if (Text is null)
            return lightMode == "Forward" && from == 0 ? 0 : -1;
        for (int pass = from; pass < Text.Passes.Count; pass++)
            if (
                Text.Passes[pass] is var found
                && found.LightMode == lightMode
                && (found.Lod == 0 || found.Lod == LodInUse(Text))
            )
                return pass;
        return -1;
    }

    /// <summary>
    /// Among passes that declare a level of detail, those of the highest level within this limit and the global limit
    /// are drawn.
    /// </summary>
    public int MaximumLod { get; set; } = int.MaxValue;
    public static int GlobalMaximumLod
    {
        get => World.Quality.ShaderLod;
        set => World.Quality.ShaderLod = value;
    }

    private int LodInUse(ShaderText text)
    {
        int best = 0;
        foreach (ShaderPass pass in text.Passes)
            if (pass.Lod <= Math.Min(MaximumLod, GlobalMaximumLod))
                best = Math.Max(best, pass.Lod);
        return best;
    }

    /// <summary>Uses the compiled variants of another shader if its text is the same.</summary>
    internal void ShareVariants(Shader other, ShaderLibrary library)
    {
        if (Text is not null && other.Text is { } text && text.WithIncludes(library) == Text.WithIncludes(library))
            Compiled = other.Compiled;
    }

    private static GraphicsWorld World => StageHost.Current.Graphics;
    private static ShaderValues Values => World.Globals.Values;

    public static void SetGlobalFloat(int id, float value) => Values.Set(id, value);

    public static void SetGlobalInt(int id, int value) => Values.Set(id, value);

    public static void SetGlobalVector(int id, Vector4 value) => Values.Set(id, value);

    public static void SetGlobalColor(int id, Color value) => Values.Set(id, value);

    public static void SetGlobalMatrix(int id, Matrix4x4 value) => Values.Set(id, value);

    public static void SetGlobalTexture(int id, Texture? value) => Values.Set(id, value);

    public static void SetGlobalVectorArray(int id, Vector4[] value) => Values.Set(id, value);

    public static void SetGlobalMatrixArray(int id, Matrix4x4[] value) => Values.Set(id, value);

    public static void SetGlobalFloatArray(int id, float[] value) => Values.Set(id, value);

    public static float GetGlobalFloat(int id) => Values.Vector(id).X;

    public static int GetGlobalInt(int id) => (int)Values.Vector(id).X;

    public static Vector4 GetGlobalVector(int id) => Values.Vector(id);

    public static Color GetGlobalColor(int id) => Values.Vector(id);

    public static Matrix4x4 GetGlobalMatrix(int id) => Values.Matrix(id);

    public static Texture? GetGlobalTexture(int id) => Values.Texture(id);

    public static Vector4[] GetGlobalVectorArray(int id) => [.. Values.Vectors(id)];

    public static Matrix4x4[] GetGlobalMatrixArray(int id) => [.. Values.MatricesOf(id)];

    public static float[] GetGlobalFloatArray(int id) => Values.Floats(id);

    public static void SetGlobalFloat(string name, float value) => Values.Set(PropertyToId(name), value);

    public static void SetGlobalInt(string name, int value) => Values.Set(PropertyToId(name), value);

    public static void SetGlobalVector(string name, Vector4 value) => Values.Set(PropertyToId(name), value);

    public static void SetGlobalColor(string name, Color value) => Values.Set(PropertyToId(name), value);

    public static void SetGlobalMatrix(string name, Matrix4x4 value) => Values.Set(PropertyToId(name), value);

    public static void SetGlobalTexture(string name, Texture? value) => Values.Set(PropertyToId(name), value);

    public static void SetGlobalVectorArray(string name, Vector4[] value) => Values.Set(PropertyToId(name), value);

    public static void SetGlobalMatrixArray(string name, Matrix4x4[] value) => Values.Set(PropertyToId(name), value);

    public static void SetGlobalFloatArray(string name, float[] value) => Values.Set(PropertyToId(name), value);

    public static float GetGlobalFloat(string name) => GetGlobalFloat(PropertyToId(name));

    public static int GetGlobalInt(string name) => GetGlobalInt(PropertyToId(name));

    public static Vector4 GetGlobalVector(string name) => GetGlobalVector(PropertyToId(name));

    public static Color GetGlobalColor(string name) => GetGlobalColor(PropertyToId(name));

    public static Matrix4x4 GetGlobalMatrix(string name) => GetGlobalMatrix(PropertyToId(name));

    public static Texture? GetGlobalTexture(string name) => GetGlobalTexture(PropertyToId(name));

    public static Vector4[] GetGlobalVectorArray(string name) => GetGlobalVectorArray(PropertyToId(name));

    public static Matrix4x4[] GetGlobalMatrixArray(string name) => GetGlobalMatrixArray(PropertyToId(name));

    public static float[] GetGlobalFloatArray(string name) => GetGlobalFloatArray(PropertyToId(name));

    public static void EnableKeyword(string name) => World.Globals.Switch(name, true);

    public static void DisableKeyword(string name) => World.Globals.Switch(name, false);

    public static bool IsKeywordEnabled(string name) => World.Globals.Has(name);

    [Assets.AssetLoader]
    private static Shader Load(string name, byte[] bytes) => Assets.ShaderFile.Read(name, bytes);
}
