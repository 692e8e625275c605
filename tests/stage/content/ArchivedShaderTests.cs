/*
 * Checks shaders that reach the program only through an archive made by the packer. Pack writes
 * the sources into an update folder and packs them, and the tests then open the resulting
 * shader.bundle and look the shader up by name. They cover includes that come from the archive or
 * the program, the replacement of a shader that was already found, and an include that exists
 * nowhere.
 */
using Packer;

namespace Stage.Tests;

/// <summary>Shaders that come as an update does: in an archive, with nothing of them in the package.</summary>
public sealed class ArchivedShaderTests : FlatSceneTest
{
    /// <summary>
    /// The first include is left to the program, as no test packs a stage.glsl. The second has to
    /// come with the update and defines GLOW, the colour of each pixel.
    /// </summary>
    private const string Glow = """
        #pragma shader "Game/Glow"
        #include "stage.glsl"
        #include "parts/glow.glsl"
        #ifdef VERTEX
        void main() { gl_Position = ToClip(WorldPosition(vertexPosition)); }
        #else
        out vec4 color;
        void main() { color = GLOW; }
        #endif
        """;

    private IReadOnlyList<SourceError> Pack(params (string Path, string Text)[] shaders)
    {
        WholeFile.Write(Folder + "/update/pack.json", """{ "archives": {} }""");
        foreach (var (path, text) in shaders)
            WholeFile.Write($"{Folder}/update/shaders/{path}", text);
        return ContentPacker.Pack([Folder + "/update"], Folder + "/packed");
    }

    [Fact]
    public void A_shader_is_drawn_with_the_new_and_the_changed_files_that_came_with_it()
    {
        Assert.Empty(
            Pack(
                ("glow.glsl", Glow),
                ("parts/glow.glsl", "#include \"fades.glsl\"\n#define GLOW vec4(0, GREEN, 0, 1)"),
                ("fades.glsl", "#define GREEN 1")
            )
        ); // the program has one of this name too
        AssetArchive archive = AssetArchive.LoadFromFile(Folder + "/packed/files/AssetArchives/shader.bundle")!;
        Shader glow = Shader.Find("Game/Glow")!;
        Assert.Same(glow, archive.LoadAsset<Shader>("Glow"));
        // The archive is closed before the first drawing while its loaded objects are kept, so the
        // shader must not need the archive any more to be drawn.
        archive.Unload(false);
        AddCamera(Color.Black);
        AddQuad(new(glow), Vector3.Zero, 4);
        // Pure green needs GREEN, which is defined in the fades.glsl that was packed here. The
        // archive's file therefore has to win over the program's.
        AssertNear(new(0, 255, 0, 255), Middle(Shot()));
        AssertNoErrors();
    }

    [Fact]
    public void An_updated_shader_replaces_the_one_that_was_found_before_its_archive_opened()
    {
        // Looked up before the archive is opened, so that a result remembered under this name
        // would be found out below.
        Shader packaged = Shader.Find("Hidden/Lines")!;
        // The shader takes over a name of the program and has its colour written in. It still
        // includes parts/glow.glsl, so that file must exist, even though it is empty.
        Pack(
            ("lines.glsl", Glow.Replace("Game/Glow", "Hidden/Lines").Replace("GLOW", "vec4(1)")),
            ("parts/glow.glsl", "")
        );
        AssetArchive archive = AssetArchive.LoadFromFile(Folder + "/packed/files/AssetArchives/shader.bundle")!;
        Shader updated = Shader.Find("Hidden/Lines")!;
        Assert.NotSame(packaged, updated);
        Assert.Same(updated, archive.LoadAsset<Shader>("Lines"));
    }

    /// <summary>
    /// The 3 is the line of the include in Glow. The single error also shows that stage.glsl,
    /// included one line above, was found.
    /// </summary>
    [Fact]
    public void A_file_that_is_nowhere_is_told_when_packing() =>
        Assert.Contains(
            "glow.glsl:3: there is no \"parts/glow.glsl\"",
            Assert.Single(Pack(("glow.glsl", Glow))).Message
        );
}
