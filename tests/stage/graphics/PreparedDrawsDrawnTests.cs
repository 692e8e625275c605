/*
 * Checks that draws listed in a text are prepared in the background, so that they need not be
 * compiled in the frame that first shows them. Record has the host write such a list while
 * something is drawn, and PrepareDraws takes the text back. As the work goes on across frames, the
 * tests wait for it with RunUntil and then compare lists, times or the log. Two of them end early
 * where the driver does not keep its machine code.
 */
using System.Diagnostics;
using Stage;
using Stage.Graphics;

namespace Stage.Tests;

/// <summary>These run in real time, because a stepped frame leaves no time to prepare anything.</summary>
public sealed class PreparedDrawsDrawnTests() : HostTest(NewContent(), step: null, size: (320, 180))
{
    internal const string Unkept = "The game's draws cannot be prepared: The driver does not keep its machine code.";

    private static readonly string[] Listed = ["Listed1", "Listed2", "Listed3"];

    private static string NewContent() =>
        PackedContent.OfTexts([
            .. Listed.Append("Unlisted").Select(name => ($"shaders/{name}.glsl", SlowShader.Text(name))),
        ]);

    /// <summary>
    /// A lit surface with its shadow, a plain one with a texture, a sprite, the sky, and a clipped part of a canvas.
    /// </summary>
    private string RecordScene()
    {
        SceneObject scene = new("Scene");
        Camera camera = scene.AddComponent<Camera>();
        camera.ClearFlags = CameraClear.Skybox;
        Light sun = scene.AddComponent<Light>();
        (sun.Type, sun.Shadows) = (LightType.Directional, LightShadows.Soft);
        foreach (string shader in (string[])["Stage/Lit", "Stage/Unlit"])
        {
            SceneObject quad = new(shader);
            quad.Node.SetParent(scene.Node);
            quad.Node.LocalPosition = new(0, 0, 5);
            quad.AddComponent<MeshFilter>().SharedMesh = Mesh.Quad();
            quad.AddComponent<MeshRenderer>().SharedMaterial = new(Shader.Find(shader)!)
            {
                MainTexture = new Texture2D(12, 8) { WrapMode = TextureWrap.Clamp, Anisotropy = 8 },
            };
        }
        SpriteRenderer sprite = scene.AddComponent<SpriteRenderer>();
        sprite.Sprite = Sprite.Create(new(8, 8, mipmaps: false), new(0, 0, 8, 8), Vector2.Zero, 1);
        UiDrawing canvas = new()
        {
            Vertices = new UiVertex[3],
            VertexCount = 3,
            Indices = [0, 1, 2],
            IndexCount = 3,
        };
        canvas.Batches.Add(new() { IndexCount = 3, Clip = new(0, 0, 9, 9) });
        Host.Graphics.Canvases.Add(canvas);

        string list = Record("scene", () => Frames(2));
        // With the scene and the canvas gone, a list recorded later can hold only what was
        // prepared, not what is still being drawn.
        StageObject.DestroyNow(scene);
        Host.Graphics.Canvases.Remove(canvas);
        Frames(1);
        return list;
    }

    private string Record(string name, Action run)
    {
        // The folder matters only while PrepareDraws is called. It is cleared before the run, so
        // that a PrepareDraws outside this method starts no recording.
        Host.Graphics.DrawLists = Folder;
        Host.Graphics.PrepareDraws(name, "");
        Host.Graphics.DrawLists = null;
        run();
        return File.ReadAllText(Path.Combine(Folder, name + ".txt"));
    }

    /// <summary>
    /// Sorted, because draws may be made ahead in another order than they were recorded. Duplicates
    /// stay and would show up as a difference.
    /// </summary>
    private static string[] LinesOf(string list) =>
        [.. list.Split('\n', StringSplitOptions.RemoveEmptyEntries).Order(StringComparer.Ordinal)];

    [Fact]
    public void The_draws_of_a_list_are_made_ahead_exactly_as_they_were_recorded()
    {
        // The list is prepared before the game sets its quality, which also decides how textures are sampled.
        QualitySettings.AnisotropicFiltering = AnisotropicFiltering.Disable;
        string list = RecordScene();
        QualitySettings.AnisotropicFiltering = AnisotropicFiltering.ForceEnable;
        Assert.InRange(LinesOf(list).Length, 6, 40);
        const string gone = """{"Shader":"Test/Gone","Keywords":[]}""";
        const string impossible = """{"Shader":"Stage/Unlit","Keywords":[],"Second":{}}""";

        // Four lines that cannot be drawn come first: broken JSON, null, an unknown shader and an
        // impossible draw. They have to be passed over without a warning and must not stop the
        // real lines after them.
        Host.Graphics.PrepareDraws("scene", $"{{\nnull\n{gone}\n{impossible}\n{list}");
        string file = Path.Combine(Folder, "ahead.txt");
        Record("ahead", () => RunUntil(() => LinesOf(File.ReadAllText(file)).Length >= LinesOf(list).Length));

        Assert.Equal(LinesOf(list), LinesOf(File.ReadAllText(file)));
        Assert.DoesNotContain(Log, line => line.Kind is LogKind.Error or LogKind.Warning);
    }

    /// <summary>
    /// An empty line at the start changes how the list is treated: the same draws are prepared, but
    /// not as first draws.
    /// </summary>
    [Theory]
    [InlineData("", true)]
    [InlineData("\n", false)]
    public void What_a_list_has_is_not_compiled_in_the_frame_that_first_draws_it(string before, bool isAwaited)
    {
        double SecondsToDraw(string shader)
        {
            CommandBuffer commands = CommandBuffer.Create("first draw");
            commands.SetRenderTarget(new RenderTexture(8, 8));
            commands.DrawMesh(Mesh.Quad(), Matrix4x4.Identity, new(Shader.Find(shader)!), 0, 0);
            // The clock starts after the shader is looked up and the draw recorded, so it covers
            // only Execute, where a variant that is not ready has to be compiled.
            long began = Stopwatch.GetTimestamp();
            Host.Graphics.Execute(commands);
            return Stopwatch.GetElapsedTime(began).TotalSeconds;
        }
        double unlisted = 0;
        // The text recorded for the unlisted shader serves as a template. Only the name is
        // replaced, so the copies match the later draw in everything else.
        string line = Record("scene", () => unlisted = SecondsToDraw("Test/Unlisted"));

        Host.Graphics.PrepareDraws(
            "scene",
            before + string.Concat(Listed.Select(name => line.Replace("Unlisted", name)))
        );
        RunUntil(() => Host.Graphics.IsPreparingDraws || IsLogged(Unkept));
        if (IsLogged(Unkept))
            return;
        Assert.Equal(isAwaited, Host.Graphics.IsPreparingFirstDraws);
        RunUntil(() => !Host.Graphics.IsPreparingDraws);

        // The limit follows the speed of the machine: if the unlisted draw took 0.9 seconds, the
        // prepared one may take 0.3.
        Assert.InRange(SecondsToDraw("Test/Listed1"), 0, unlisted / 3);
    }

    [Fact]
    public void If_a_process_that_compiles_crashes_another_one_goes_on()
    {
        static string ChildrenOf(string thread)
        {
            try
            {
                return File.ReadAllText(thread + "/children");
            }
            catch (IOException)
            {
                return ""; // the thread has ended
            }
        }
        // Linux lists child processes under the thread that started them, so each thread of this
        // process has to be asked.
        static int[] Compilers() =>
            [
                .. Directory
                    .EnumerateDirectories("/proc/self/task")
                    .SelectMany(thread => ChildrenOf(thread).Split(' ', StringSplitOptions.RemoveEmptyEntries))
                    .Select(int.Parse),
            ];
        // Gives 24 different draws for i from 0 to 23, three shaders times eight Source values.
        // For example, 7 gives Listed2 with Source 2.
        string Draw(int i) =>
            $$$"""{"Shader":"Test/Listed{{{1 + i % 3}}}","Keywords":[],"State":{"Source":{{{i / 3}}},"SourceAlpha":1,"ColorMask":15}}""";
        Host.Graphics.PrepareDraws("scene", string.Join('\n', Enumerable.Range(0, 24).Select(Draw)));
        RunUntil(() => Host.Graphics.IsPreparingDraws || IsLogged(Unkept));
        if (IsLogged(Unkept))
            return;
        int[] crashed = Compilers();
        foreach (int id in crashed)
            Process.GetProcessById(id).Kill();
        // The killed ids are left out, as they may still be listed for a while. Another id proves
        // that a new process took over.
        RunUntil(() => Compilers().Except(crashed).Any());
        RunUntil(() => !Host.Graphics.IsPreparingDraws);
    }

    [Fact]
    public void The_program_can_end_while_the_driver_compiles()
    {
        string list = RecordScene();
        Host.Graphics.PrepareDraws("scene", list);
        // About 100 milliseconds in which the compiling can begin before Dispose interrupts it.
        for (int i = 0; i < 5; i++)
        {
            Host.RunFrame();
            Thread.Sleep(20);
        }
        Host.Dispose();
        Assert.DoesNotContain(Log, line => line.Kind is LogKind.Error or LogKind.Warning);
    }
}
