using Stage;
using Stage.Assets;
using Stage.Content;
using Stage.Graphics;

namespace Packer;

/// <summary>
/// Compiles one source file. It reads every file through the compiler, and reports faults as
/// <see cref="ContentException"/>.
/// </summary>
internal delegate IEnumerable<PackedAsset> CompileFile(AssetCompiler compiler, SourceFile source);

/// <summary>Compiles the fields of an ".asset.json" file whose class has a written form of its own.</summary>
internal delegate IEnumerable<PackedAsset> CompileData(AssetCompiler compiler, SourceFile source, ContentRecord fields);

/// <summary>One kind of asset: its class, the sources that give it, and their compilers.</summary>
/// <param name="Class">The class of the asset. Null for scenes, and for sources that only give packaged files.</param>
internal sealed record AssetKind(Type? Class)
{
    /// <summary>Endings of the files that <see cref="FromFile"/> compiles, in lower case.</summary>
    public string[] Endings { get; init; } = [];
    public CompileFile? FromFile { get; init; }
    public CompileData? FromData { get; init; }

    /// <summary>
    /// Compiled after all other sources, because it is baked from their results, which it gets from
    /// <see cref="AssetCompiler.FindAsset"/>.
    /// </summary>
    public bool IsBaked { get; init; }

    /// <summary>
    /// Runs once after every source is compiled, for what gathers many sources into one table or file. Its result
    /// is not cached, so slow work belongs into the compilers of the single sources.
    /// </summary>
    public Func<AssetCompiler, IEnumerable<PackedAsset>>? Gather { get; init; }
}

/// <summary>
/// The table of all kinds of assets. A class that is more than its authored fields also has a loader, its method marked
/// <see cref="AssetLoaderAttribute"/>, which reads the bytes that the compiler wrote.
/// </summary>
internal static class AssetKinds
{
    public static readonly AssetKind[] All =
    [
        // Objects
        new(null) { Endings = [".scene.json"], FromFile = ObjectCompiler.Scene },
        new(typeof(SceneObject)) { Endings = [ObjectCompiler.TemplateEnding], FromFile = ObjectCompiler.Template },
        // Graphics
        new(typeof(Texture2D)) { Endings = [".png", ".jpg", ".jpeg"], FromFile = PictureCompiler.Image },
        new(typeof(Texture2D)) { Endings = [".picture.json"], FromFile = PictureCompiler.Painted },
        new(typeof(Texture2D)) { Endings = [".pattern.json"], FromFile = PatternCompiler.Compile },
        new(typeof(TextureArray)) { Endings = [".ripples.json"], FromFile = PatternCompiler.Ripples },
        new(typeof(Shader)) { Endings = [".glsl"], FromFile = ShaderCompiler.Compile },
        new(typeof(SceneMaterial)) { FromData = MaterialCompiler.Material, Gather = MaterialCheck.Run },
        new(typeof(VolumeProfile)) { FromData = MaterialCompiler.Profile },
        // Meshes and models
        new(typeof(Mesh)) { FromData = MeshCompiler.Compile },
        new(typeof(SceneObject)) { Endings = ModelCompiler.Endings, FromFile = ModelCompiler.Compile },
        // Animation
        new(typeof(AnimationClip)) { FromData = ClipCompiler.Compile },
        new(typeof(AnimatorOverrideController)) { FromData = ControllerCompiler.Overrides },
        new(typeof(AnimatorController)) { FromData = ControllerCompiler.Compile },
        // Timelines
        new(typeof(Stage.Timelines.Timeline)) { FromData = TimelineCompiler.Compile },
        // Terrain and navigation
        new(typeof(TerrainData)) { FromData = TerrainCompiler.Compile },
        new(typeof(Stage.Navigation.NavMeshData)) { FromData = NavMeshCompiler.Compile, IsBaked = true },
        new(typeof(SceneObject)) { Endings = NatureCompiler.Endings, FromFile = NatureCompiler.Compile },
        // Sound and video
        new(typeof(AudioClip)) { Endings = [".sound.json"], FromFile = SoundCompiler.Recipe },
        new(typeof(AudioClip)) { Endings = [".wav"], FromFile = SoundCompiler.Wav },
        new(typeof(AudioClip)) { Endings = [".ogg"], FromFile = SoundCompiler.Ogg },
        new(null)
        {
            Endings = [BankCompiler.Ending],
            FromFile = (_, _) => [],
            Gather = BankCompiler.Gather,
        },
        // Actions
        new(null)
        {
            Endings = [ActionCompiler.Ending],
            FromFile = (_, _) => [],
            Gather = ActionCompiler.Gather,
        },
        // Text
        new(typeof(Font)) { Endings = [".ttf", ".otf", ".ttc"], FromFile = FontCompiler.Compile },
    ];

    /// <summary>The kind with the longest ending that fits, and that ending. Null if none fits.</summary>
    public static (AssetKind Kind, string Ending)? OfFile(string path) =>
        All.SelectMany(kind => kind.Endings, (kind, ending) => (Kind: kind, Ending: ending))
            .Where(row => path.EndsWith(row.Ending, StringComparison.OrdinalIgnoreCase))
            .OrderByDescending(row => row.Ending.Length)
            .Cast<(AssetKind, string)?>()
            .FirstOrDefault();

    public static AssetKind? OfData(Type type) =>
        Array.Find(All, kind => kind.FromData is not null && type.IsAssignableTo(kind.Class));
}

/// <param name="Path">The path among the sources, such as "UI/Window.template.json".</param>
/// <param name="Name">That path without its ending: where the program finds the asset.</param>
internal readonly record struct SourceFile(string Path, string Name)
{
    public string BareName => Name[(Name.LastIndexOf('/') + 1)..];
}
