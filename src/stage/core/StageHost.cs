using System.Diagnostics;
using Stage.Scenes;

namespace Stage;

/// <summary>What a host is started with.</summary>
/// <param name="Content">Folder of packaged content.</param>
/// <param name="Data">Writable folder of this program alone.</param>
public sealed record HostOptions(string Content, string Data)
{
    public bool Headless { get; init; } = true;
    public int Width { get; init; } = 1280;
    public int Height { get; init; } = 720;
    /// <summary>Seconds that each frame advances the clock; none: real time.</summary>
    public float? Step { get; init; }
    public string Title { get; init; } = "Client";
}

/// <summary>One running program: its modules as plain fields, and the order of a frame. There is one host at a time in a process;
/// <see cref="Time"/>, <see cref="Application"/> and the like speak to it.</summary>
public sealed class StageHost : IDisposable
{
    private static StageHost? current;
    private readonly Stopwatch frameWatch = Stopwatch.StartNew();

    public static StageHost Current => current ?? throw new InvalidOperationException("No host is running.");
    public static bool IsRunning => current is not null;

    public HostOptions Options { get; }
    public Clock Clock { get; }
    public MainThreadQueue Queue { get; } = new();
    public WorkInFlight Work { get; } = new();
    public SceneWorld Scenes { get; }
    public DeviceFacts Device { get; } = new();
    public SettingsStore Settings { get; }
    public Content.ContentStore Content { get; }
    public Content.LoadQueue Loads { get; } = new();
    public InputState Input { get; } = new();
    public Tweening.TweenEngine Tweens { get; } = new();
    public UI.UiWorld Ui { get; } = new();
    public Graphics.GraphicsWorld Graphics { get; }

    internal GuiPass Gui { get; } = new();
    internal FrameHooks Frame { get; } = new();
    internal RoutineRunner Routines { get; }
    internal DoomedObjects Doomed { get; }

    public Thread MainThread { get; } = Thread.CurrentThread;
    public int TargetFrameRate { get; set; } = -1;
    public bool RunInBackground { get; set; } = true;
    public bool IsFocused { get; private set; } = true;
    public bool IsPaused { get; private set; }
    public bool WantsToEnd { get; set; }
    public int ExitCode { get; set; }

    /// <summary>Called between the parts of a frame that the client may need to join.</summary>
    public event Action? FrameEnded;

    public StageHost(HostOptions options)
    {
        if (current is not null) throw new InvalidOperationException("A host is already running in this process.");
        current = this;
        Options = options;
        Directory.CreateDirectory(options.Data);
        Clock = new Clock { Step = options.Step };
        Settings = new SettingsStore(Path.Combine(options.Data, "settings.json"));
        Scenes = new SceneWorld();
        Routines = new RoutineRunner(Clock);
        Doomed = new DoomedObjects(Clock);
        Content = new Content.ContentStore(options.Content);
        Scenes.Sources.Add(AssetArchive.OpenScene); // first: an update's scene replaces the package's
        Scenes.Sources.Add(Content.OpenScene);
        Scenes.BuildList.AddRange(Content.SceneNames);
        Graphics = new Graphics.GraphicsWorld(options);
    }

    /// <summary>Runs frames until the program wants to end.</summary>
    public int Run()
    {
        while (!WantsToEnd) RunFrame();
        return ExitCode;
    }

    /// <summary>One frame, and the wait for the next one's time.</summary>
    public void RunFrame() { Step(); WaitForNextFrame(); }

    /// <summary>One whole frame.</summary>
    public void Step()
    {
        if (Clock.Step is not null) WaitForWork();
        Clock.BeginFrame();
        Scenes.TakeEffect();
        Graphics.PumpWindow(this);
        Input.BeginFrame();
        Ui.RunEvents();
        Queue.Run();
        Loads.Run();
        Frame.RunStarts();
        while (Clock.BeginFixedStep())
        {
            Frame.RunFixedStep();
            Physics.Step(Clock.FixedDelta);
            Routines.RunFixedStep();
        }
        Frame.RunFrame();
        Routines.RunFrame();
        Tweens.Run(Clock.FrameDelta, Clock.UnscaledDelta);
        Frame.RunLateFrame();
        Ui.Rebuild();
        Gui.Run(this);
        Graphics.Render();
        Routines.RunEndOfFrame();
        FrameEnded?.Invoke();
        Graphics.Present();
        Doomed.Run();
        Settings.Save();
        Input.EndFrame();
    }

    /// <summary>Lets work on other threads arrive before game time goes on, but never waits for ever.</summary>
    private void WaitForWork()
    {
        long bound = Environment.TickCount64 + 2000;
        while (Work.Count > 0 && Queue.IsEmpty && Environment.TickCount64 < bound) Thread.Sleep(0);
    }

    private void WaitForNextFrame()
    {
        if (Clock.Step is null && TargetFrameRate > 0)
        {
            double left = 1000.0 / TargetFrameRate - frameWatch.Elapsed.TotalMilliseconds;
            if (left > 0) Thread.Sleep((int)left);
        }
        frameWatch.Restart();
    }

    public void SetFocus(bool focused)
    {
        if (IsFocused == focused) return;
        IsFocused = focused;
        Application.TellFocus(focused);
        Frame.TellAll(c => c.WhenFocused(focused));
    }

    public void SetPaused(bool paused)
    {
        if (IsPaused == paused) return;
        IsPaused = paused;
        Frame.TellAll(c => c.WhenPaused(paused));
    }

    public void TellLowMemory() => Application.TellLowMemory();

    /// <summary>Tells everybody, destroys all scenes and lets the next host begin.</summary>
    public void Dispose()
    {
        if (current != this) return;
        Frame.TellAll(c => c.WhenQuitting());
        Application.TellQuitting();
        Scenes.Clear();
        Settings.Save();
        Graphics.Dispose();
        Content.Dispose();
        Application.Forget();
        SceneManager.Forget();
        HostEnded?.Invoke();
        current = null;
    }

    /// <summary>For what is kept in static fields and belongs to one host. Stays subscribed from host to host.</summary>
    public static event Action? HostEnded;
}
