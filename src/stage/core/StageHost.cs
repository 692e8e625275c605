using Stage.Profiling;
using Stage.Scenes;
using Tweening;

namespace Stage;

/// <summary>
/// One running program: it owns the modules and defines the order of a frame. There is one host at a time in a process;
/// static classes such as <see cref="Time"/> and <see cref="Application"/> forward to it.
/// </summary>
public sealed class StageHost : IDisposable
{
    /// <summary>
    /// How many times a second window events are polled while the program is suspended in the background.
    /// </summary>
    private const int SuspendedRate = 20;

    /// <summary>
    /// So many frames at the start do not wait for the target frame rate, only for work in flight. A program takes its
    /// first steps one a frame, and shows nothing yet that moves.
    /// </summary>
    private const int HurriedFrames = 60;

    [PerProcess]
    private static StageHost? current;
    private readonly Window? window;
    private readonly FramePacer pacer = new();
    private readonly CancellationTokenSource ending = new();
    private readonly (string Name, Action Run)[] frameParts;

    public static StageHost Current => current ?? throw new InvalidOperationException("No host is running.");
    public static bool IsRunning => current is not null;

    public HostOptions Options { get; }
    public Clock Clock { get; }
    public MainThreadQueue Queue { get; } = new();
    public WorkInFlight Work { get; } = new();
    public SceneWorld Scenes { get; }
    public DeviceFacts Device { get; } = new();
    public SettingsStore Settings { get; }
    public Assets.ContentStore Content { get; }
    public Content.LoadQueue Loads { get; } = new();
    public InputState Input { get; } = new();
    public TweenEngine Tweens { get; } = new();
    public UI.UiWorld Ui { get; } = new();
    public Graphics.GraphicsWorld Graphics { get; }

    public Audio.AudioWorld Audio { get; } = new();

    internal PhysicsWorld Physics { get; } = new();
    internal Touching.Gestures.GestureWorld Gestures { get; } = new();
    internal Navigation.NavigationWorld Navigation { get; } = new();
    internal Timelines.TimelineWorld Timelines { get; } = new();
    internal Animation.AnimationWorld Animation { get; } = new();
    internal ShakeWorld Shakes { get; } = new();
    internal Particles.ParticleWorld Particles { get; } = new();
    internal Video.VideoWorld Video { get; } = new();
    internal GuiPass Gui { get; } = new();
    internal FrameHooks Frame { get; } = new();
    internal RoutineRunner Routines { get; }
    internal DestructionQueue Doomed { get; }

    public Thread MainThread { get; } = Thread.CurrentThread;
    public int TargetFrameRate { get; set; } = -1;

    /// <summary>Set this to learn why frames take too long; see <see cref="Profiling.SlowFrames"/>.</summary>
    public SlowFrames? SlowFrames { get; set; }
    public bool RunInBackground { get; set; } = true;
    public bool IsFocused { get; private set; } = true;
    public bool IsPaused { get; private set; }
    public bool WantsToEnd { get; set; }
    public int ExitCode { get; set; }

    /// <summary>True while the program waits in the background and runs no frames.</summary>
    private bool IsSuspended => !IsFocused && !RunInBackground;

    /// <summary>Cancelled when the host ends, so that background work can stop.</summary>
    public CancellationToken Ending => ending.Token;

    /// <summary>Raised after rendering and the end-of-frame routines, before the frame is presented.</summary>
    public event Action? FrameEnded;

    public StageHost(HostOptions options)
    {
        if (current is not null)
            throw new InvalidOperationException("A host is already running in this process.");
        Options = options;
        Directory.CreateDirectory(options.Data);
        Clock = new Clock { Step = options.Step };
        Settings = new SettingsStore(Path.Combine(options.Data, "settings.json"));
        Routines = new RoutineRunner(Clock);
        Doomed = new DestructionQueue(Clock);
        Content = new Assets.ContentStore(options.Content, options.ContentKey);
        Scenes = new SceneWorld();
        Scenes.Sources.Add(AssetArchive.OpenScene); // an open archive may hold a newer scene than the package
        Scenes.Sources.Add(Content.OpenScene);
        Scenes.BuildList.AddRange(Content.SceneNames);
        current = this;
        try
        {
            window = options.Headless ? null : new Window(options.Title, options.Width, options.Height);
            Graphics = new Graphics.GraphicsWorld(options, window);
        }
        catch
        {
            window?.Dispose();
            Content.Dispose();
            current = null;
            throw;
        }
        if (Graphics.Device.Identity is { } gpu)
            (Device.GraphicsName, Device.GraphicsVendor, Device.GraphicsVersion) = gpu;
        frameParts = FrameParts();
    }

    /// <summary>The phases of one frame, in order.</summary>
    private (string Name, Action Run)[] FrameParts() =>
        [
            ("the clock", Clock.BeginFrame),
            ("scene loads", Scenes.TakeEffect),
            ("the window", PumpWindow),
            ("input", Input.BeginFrame),
            ("UI events", Ui.RunEvents),
            ("gestures", Gestures.Run),
            ("the main-thread queue", RunQueue),
            ("finished loads", Loads.Run),
            ("start hooks", Frame.RunStarts),
            ("fixed steps", RunFixedSteps),
            ("frame hooks", Frame.RunFrame),
            ("routines", Routines.RunFrame),
            ("tweens", () => Tweens.Run(UpdateType.Normal, Clock.FrameDelta, Clock.UnscaledDelta)),
            ("navigation agents", Navigation.Run),
            ("timelines", Timelines.Run),
            ("animation", Animation.Run),
            ("late-frame hooks", Frame.RunLateFrame),
            ("late tweens", () => Tweens.Run(UpdateType.Late, Clock.FrameDelta, Clock.UnscaledDelta)),
            ("destruction", Doomed.RunBeforeDrawing),
            ("start hooks", Frame.RunStarts), // of what this frame has made, so that its first picture is right
            ("first poses", Animation.RunNew),
            ("destruction", Doomed.RunBeforeDrawing), // of what those hooks have given up
            ("camera shake", Shakes.Run),
            ("particles", Particles.Run),
            ("particle contacts", ReportContacts),
            ("audio", Audio.Run),
            ("video", Video.Run),
            ("UI rebuild", Ui.Rebuild),
            ("GUI pass", () => Gui.Run(this)),
            ("rendering", () => Graphics.Render(isHidden: IsPaused)),
            ("camera shake", Shakes.Restore),
            ("end-of-frame routines", Routines.RunEndOfFrame),
            ("frame-end listeners", () => Listeners.Raise(FrameEnded)),
            ("showing the picture", () => Graphics.Present(isHidden: IsPaused)),
            ("destruction", Doomed.Run),
            ("saving settings", Settings.SaveWithFrame),
            ("input", Input.EndFrame),
            ("the profiler", Profiler.EndFrame),
        ];

    /// <summary>
    /// Lets listeners hear what particles have met. What they destroy is not drawn any more, and what they make has
    /// started when it is.
    /// </summary>
    private void ReportContacts()
    {
        if (!Particles.RaiseContacts())
            return;
        Doomed.RunBeforeDrawing();
        Frame.RunStarts();
        Animation.RunNew();
    }

    /// <summary>Handles what the window reports: input, size, focus and closing.</summary>
    private void PumpWindow()
    {
        window?.Pump(this);
        Graphics.FitWindow();
    }

    private void RunQueue()
    {
        Work.WaitIfStepped(); // for work that the frame's input has begun
        Queue.Run();
    }

    private void RunFixedSteps()
    {
        while (Clock.BeginFixedStep())
        {
            Physics.Simulation.UnshowBodies();
            Frame.RunFixedStep();
            Tweens.Run(UpdateType.Fixed, Clock.FixedDelta, Clock.FixedDelta / (Time.Scale > 0f ? Time.Scale : 1f));
            using (SlowFrames.Measure("physics"))
                Physics.Step(Clock.FixedDelta);
            Routines.RunFixedStep();
        }
        Physics.ShowBodies(Clock.FixedPhase);
    }

    /// <summary>
    /// Runs one frame. With a stepped clock it first waits, with a time-out, for pending background work.
    /// </summary>
    public void Step() => Step(waitForWork: Clock.Step is not null);

    /// <summary>
    /// Runs one frame. Without waiting, even a stepped frame runs while background work is under way.
    /// </summary>
    public void Step(bool waitForWork)
    {
        Work.BeginFrame(waitForWork);
        SlowFrames? watch = SlowFrames;
        watch?.BeginFrame();
        foreach (var (name, run) in frameParts)
        {
            try
            {
                run();
            }
            catch (Exception error) when (Options.OutlivesOwnErrors)
            {
                DebugLog.Exception(error);
            }
            watch?.EndPhase(name);
        }
        watch?.EndFrame(Clock);
    }

    /// <summary>
    /// Waits until the next frame is due, and runs it unless the program is suspended in the background.
    /// </summary>
    public void RunFrame()
    {
        if (!IsSuspended)
        {
            if (Clock.Step is null)
                KeepRate(IsPaused && TargetFrameRate <= 0 ? SuspendedRate : TargetFrameRate);
            Step();
            return;
        }
        KeepRate(SuspendedRate);
        PumpWindow();
        Queue.Run();
    }

    private void KeepRate(int rate)
    {
        double rest = pacer.Rest(Clock.RealSinceStart, rate);
        double began = Clock.RealSinceStart;
        Graphics.UseRest(rest);
        int milliseconds = (int)Math.Round((rest - (Clock.RealSinceStart - began)) * 1000);
        if (milliseconds <= 0)
            return;
        if (Clock.FrameCount < HurriedFrames && !IsSuspended)
            Work.WaitForAny(milliseconds);
        else
            Thread.Sleep(milliseconds);
    }

    public void SetFocus(bool focused)
    {
        if (IsFocused == focused)
            return;
        IsFocused = focused;
        Application.RaiseFocusChanged(focused);
        Frame.CallAll(c => c.WhenFocused(focused));
    }

    public void SetPaused(bool paused)
    {
        if (IsPaused == paused)
            return;
        IsPaused = paused;
        Frame.CallAll(c => c.WhenPaused(paused));
    }

    public void RaiseLowMemory() => Application.RaiseLowMemory();

    /// <summary>Raises the quit events and destroys all scenes, after which another host can be created.</summary>
    public void Dispose()
    {
        if (current != this)
            return;
        WantsToEnd = true;
        Application.RaiseQuitting();
        Frame.CallAll(c => c.WhenQuitting());
        Scenes.Clear();
        ending.Cancel();
        Settings.Save();
        Physics.Dispose();
        Audio.Dispose();
        Video.Dispose();
        Graphics.Dispose();
        window?.Dispose();
        Content.Dispose();
        Listeners.Raise(HostEnded);
        current = null;
    }

    /// <summary>
    /// Raised when a host has ended; listeners stay subscribed from host to host. Static state uses
    /// <see cref="PerHostAttribute"/> instead.
    /// </summary>
    [PerProcess]
    public static event Action? HostEnded;

    /// <summary>
    /// Called by the code that is generated for <see cref="PerHostAttribute"/>, from a field initializer.
    /// </summary>
    public static bool AfterEachHost(Action reset)
    {
        HostEnded += reset;
        return true;
    }
}
