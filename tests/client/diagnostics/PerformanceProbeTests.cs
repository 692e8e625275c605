/*
 * Checks the memory report, the frame-rate displays and the on-screen performance panel. The panel
 * tests work through its buttons: Press clicks captions in order and fails if one is missing, so a
 * list of captions also proves that each screen led to the next. Effects are then read from the
 * components, the log or the files. The host starts with two small packed scenes, which only the
 * scene-loading test opens.
 */
using System.Runtime.CompilerServices;
using Stage;
using Stage.Graphics;
using Stage.Profiling;
using Stage.Scenes;
using Stage.UI;

namespace Client.Tests;

public sealed class PerformanceProbeTests() : ProbeTest(Content)
{
    /// <summary>
    /// Static because it is handed to the base constructor, before instance members can be used.
    /// </summary>
    private static readonly string Content = PackedContent.OfTexts(
        ("Camp.scene.json", """{ "objects": [{ "name": "Tent", "MeshRenderer": {} }] }"""),
        ("Cave.scene.json", """{ "objects": [] }""")
    );

    /// <summary>
    /// Calls the property's getter even where it is not accessible from here, so the test can see
    /// which shader the camera was given.
    /// </summary>
    [UnsafeAccessor(UnsafeAccessorKind.Method, Name = "get_ReplacementShader")]
    private static extern Shader? ReplacementOf(Camera camera);

    [Fact]
    public void The_memory_report_counts_whole_mebibytes_of_each_object()
    {
        GCProfiler_AB profiler = new();
        // Clears out dead objects before the baseline is taken, so they do not vanish between the
        // two measurements and lower the second.
        GC.Collect();
        (double meshes, double textures) = (profiler.GetMermory_Mesh(), profiler.GetMermory_Textrue());
        // Each mesh holds 78,000 vertices of 12 bytes, 936,000 bytes or about 0.89 MiB, and so
        // counts as 0. Ten of them would add 8 if the sum were rounded down instead of each mesh.
        Mesh[] small = [.. Enumerable.Range(0, 10).Select(_ => new Mesh { Vertices = new Vector3[78_000] })];
        // 512 x 1023 x 4 is 2,095,104 bytes, 2,048 short of 2 MiB, so it adds exactly 1 to the
        // report.
        Texture2D large = new(512, 1023, TextureFormat.Rgba8, false) { Name = "large" };

        new TestGCProfiler().DoMemroyProfiler();
        Assert.Equal(
            [$"内存分析: 当前Mesh大小为:{meshes}MB", $"内存分析：Textrue大小为:{textures + 1}MB"],
            Errors[..2]
        );
        Assert.Matches(@"^内存分析: 所有Object大小为:\d+MB$", Errors[2]);
        Assert.Contains((LogKind.Log, "当前检测的Texture对象为:large"), Log);
        // Keeps the meshes and the texture from being collected before the report has counted
        // them.
        GC.KeepAlive((small, large));
    }

    [Fact]
    public void Clips_count_their_samples_and_keys()
    {
        AnimationClip animation = new();
        Keyframe[] keys = [.. Enumerable.Range(0, 100).Select(key => new Keyframe(key, key))];
        animation.SetCurve("", typeof(Light), "Intensity", new(keys));
        Assert.InRange(Profiler.GetRuntimeMemorySize(animation), 5000, 6000);
        // 1,000 samples in 2 channels at 4 bytes each make 8,000 bytes; the range leaves up to 200
        // for overhead.
        Assert.InRange(Profiler.GetRuntimeMemorySize(AudioClip.Create("tone", 1000, 2, 48000, false)), 8000, 8200);
    }

    /// <summary>
    /// The range is wide, 16 to 16,777,216, so that it rejects zero and nonsense without depending
    /// on the machine.
    /// </summary>
    [Fact]
    public void The_machine_has_memory_available() => Assert.InRange(MemoryStatus.GetMemoryStatus(), 16, 1 << 24);

    /// <summary>
    /// A frame is 0.02 seconds, or 0.01 of game time at half speed. After 90 frames the label has
    /// seen 0.9 seconds and still shows 0; past one second it shows 100 frames per game second,
    /// while the panel stays near 50.
    /// </summary>
    [Fact]
    public void The_label_follows_game_time_and_the_panel_real_time()
    {
        Time.Scale = 0.5f;
        FPSMonitor label = Add<FPSMonitor>();
        PerformanceManager panel = Add<PerformanceManager>();
        Frames(90);
        Assert.Equal(0f, label.m_FPS);
        Frames(15);
        Assert.Equal(100f, label.m_FPS, 0.1f);
        Assert.InRange(panel.FrameRate, 49, 50);
    }

    [Fact]
    public void The_panel_follows_single_scene_loads_until_it_is_destroyed()
    {
        PerformanceManager panel = Add<PerformanceManager>();
        // A single load clears the old scene, and the panel has to survive it to log anything.
        StageObject.KeepAcrossScenes(panel.Owner);
        SceneManager.LoadScene("Camp");
        SceneManager.LoadScene("Cave", SceneLoadMode.Additive);
        Frames(2);
        // The additive load of Cave must leave no such line, so Camp's is the only one.
        Assert.Equal(["PM-sceneLoaded --- scene =Camp,mode =Single"], Errors.Where(line => line.Contains("Loaded")));
        Assert.Contains("PM-activeSceneChanged --- sceneA =,sceneB =Camp", Errors);

        // The caption of the opening button begins with the name of the active scene, which is
        // empty in the tests that press just "#".
        Press("Camp#  ", "HIGH");
        Assert.Equal(30, Application.TargetFrameRate);
        Press("Super");
        Assert.Equal(60, Application.TargetFrameRate);

        StageObject.DestroyNow(panel);
        // Emptied after the panel is gone, so an error found below can only come from the next
        // load.
        Log.Clear();
        SceneManager.LoadScene("Cave");
        Frames(2);
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData("SMR", typeof(SkinnedRenderer))]
    [InlineData("ImageEffects", typeof(Volume))]
    [InlineData("MeshRenderer", typeof(MeshRenderer))]
    [InlineData("Animations", typeof(AnimationPlayer))]
    [InlineData("Animators", typeof(Animator))]
    [InlineData("PS", typeof(ParticleSystem))]
    [InlineData("All UI", typeof(Canvas))]
    public void A_switch_hides_its_kind_and_shows_it_again(string label, Type kind)
    {
        Component member = new SceneObject("UI").AddComponent(kind);
        Add<PerformanceManager>(panel => panel.ShowsSwitches = true);
        Press("#", "Hide " + label);
        Assert.False(IsOn());
        Press("Show " + label);
        Assert.True(IsOn());

        // A switch may deactivate the object, disable a behaviour or disable a renderer, and each
        // counts as hidden. A component that is neither behaviour nor renderer is judged by its
        // object alone.
        bool IsOn() =>
            member.Owner.ActiveSelf && member is not (Behaviour { Enabled: false } or Renderer { Enabled: false });
    }

    [Fact]
    public void The_overdraw_switch_takes_its_shader_away_again_but_leaves_the_background_black()
    {
        Camera camera = Add<Camera>();
        Add<PerformanceManager>().ShowsSwitches = true;
        Press("#", "Show SceneOverDraw");
        Assert.Equal("test/overdraw", ReplacementOf(camera)!.Name);
        Press("Hide SceneOverDraw");
        // The shader is taken back, but the black background set for the overdraw view is not
        // restored.
        Assert.Equal((null, Color.Black), (ReplacementOf(camera), camera.BackgroundColor));
    }

    [Fact]
    public void The_canvas_list_switches_single_canvases()
    {
        Canvas canvas = Add<Canvas>();
        Add<PerformanceManager>().ShowsSwitches = true;
        // The list names a canvas by its object, which Add has named after the component type.
        Press("#", "Show UI List", "隐藏 Canvas");
        Assert.False(canvas.Enabled);
        // Shows the canvas, returns to the main screen, and presses a button of that screen to
        // prove the return.
        Press("显示 Canvas", "返回主测试界面", "Show SceneOverDraw");
        Assert.True(canvas.Enabled);
    }

    [Theory]
    [InlineData(PlatformKind.Android, "data/ProfilerPhoto/profiler_1.png")]
    [InlineData(PlatformKind.Linux, "profiler_1.png")]
    public void Screenshots_are_numbered(PlatformKind platform, string file)
    {
        Host.Device.Platform = platform;
        string before = Environment.CurrentDirectory;
        // The Linux path is relative to the current directory. That setting belongs to the whole
        // process, hence the restore in the finally block.
        Environment.CurrentDirectory = Folder;
        try
        {
            PerformanceManager panel = Add<PerformanceManager>();
            panel.StartRoutine(panel.TakeScreenshot());
            // Both routines start in the same frame, before either has had a frame to finish; the
            // picture numbered 1 is then read back.
            panel.StartRoutine(panel.TakeScreenshot());
            Frames(2);
            Assert.True(Texture2D.TryDecode(File.ReadAllBytes(file), out var photo));
            Assert.Equal((1280, 720), (photo!.Width, photo.Height));
        }
        finally
        {
            Environment.CurrentDirectory = before;
        }
    }
}
