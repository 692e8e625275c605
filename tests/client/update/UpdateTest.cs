using System.Text.RegularExpressions;
using Player;
using Stage;
using Stage.UI;
using VQ.Manager;
using VQ.UI;

namespace Client.Tests;

/// <summary>
/// The real program before a content server of the test's own. It can be started again on the same data, and is played
/// through its window.
/// </summary>
public abstract class UpdateTest : GameTest
{
    protected const string Ok = "Messagebox/Image/BtnOk";
    protected const string Cancel = "Messagebox/Image/BtnCancel";
    protected const string Retry = "Confirm/Image/BtnSelect";

    protected readonly UpdateServer Server;

    /// <summary>The update's events since this start, with their numbers, except progress events.</summary>
    protected readonly List<string> Events = [];
    protected StageHost Running;

    protected UpdateTest(params (string Path, string Text)[] sources)
        : base(sources) => (Server, Running) = (new(Folder + "/server"), Host);

    protected static VQ_DownloadManager Update => VQ_DownloadManager.GetInstance();
    protected static SceneNode Window => VQ_ViewManager.Get<UIUpdateWindowView>()!.Node;
    protected string Data => Host.Options.Data + "/hostdata/";

    /// <summary>The text of the visible dialog, or null if there is none.</summary>
    protected static string? Box =>
        new[] { "Messagebox", "Confirm" }.Where(IsUp).Select(box => TextOf(box + "/Image/TextSelect")).FirstOrDefault();
    protected static float Bar => Window.Find("SafeArea/progress/progress_value")!.GetComponent<Image>()!.FillAmount;

    private static bool IsUp(string box) =>
        VQ_ViewManager.Exist<UIUpdateWindowView>() && Window.Find("SafeArea/" + box)!.Owner.ActiveSelf;

    protected static string TextOf(string path) => Window.Find("SafeArea/" + path)!.GetComponent<Text>()!.TextValue;

    /// <summary>The first start of a package empties the data folder, so every start needs this.</summary>
    protected void PointAtServer(string data, params string[] settings) =>
        Configure(
            data,
            ini =>
                settings
                    .Prepend("HttpRetryTimes = 0")
                    .Prepend("HttpRetryTime = 1")
                    .Prepend($"RemotConfigServer = {Server.Address}/config")
                    .Aggregate(
                        ini,
                        (text, setting) => Regex.Replace(text, $"(?m)^{setting.Split(' ')[0]} = .*$", setting)
                    )
        );

    /// <summary>Ends the program, if it runs, and starts it.</summary>
    /// <param name="settings">Lines of the configuration file.</param>
    protected void Start(params string[] settings) => Start(Host.Options, settings);

    protected void Start(HostOptions options, params string[] settings)
    {
        Running.Dispose();
        lock (Log)
            Log.Clear();
        Events.Clear();
        Server.TakeRequests();
        PointAtServer(options.Data, settings);
        ClientProgram.Start(Running = new(options));
        foreach (var heard in typeof(VQ_DownloadManager).GetEvents().Where(heard => !heard.Name.EndsWith("Process")))
        {
            Listener listener = new(heard.Name, Events);
            Delegate handler = typeof(Listener)
                .GetMethods()
                .Where(method => method.Name == nameof(Listener.Hear))
                .Select(method => Delegate.CreateDelegate(heard.EventHandlerType!, listener, method, false))
                .First(fits => fits is not null)!;
            heard.AddEventHandler(Update, handler);
        }
    }

    private sealed class Listener(string name, List<string> events)
    {
        public void Hear() => events.Add(name);

        public void Hear(int round) => events.Add($"{name} {round}");

        public void Hear(long size) => events.Add($"{name} {size}");

        public void Hear(int error, string message) => events.Add($"{name} {error}");

        public void Hear(int round, VQ_DownloadSkipReason reason) => events.Add($"{name} {round} {reason}");
    }

    protected void Until(Func<bool> condition, bool rush = false)
    {
        Patience patience = new();
        while (!condition())
        {
            if (patience.IsOver)
                Assert.Fail(
                    $"It did not come about. Box: {Box}. Events: {string.Join(", ", Events)}\n{string.Join('\n', Lines.TakeLast(40))}"
                );
            Step(rush);
        }
    }

    /// <param name="rush">The frame comes while a transfer is under way, as it does in real time.</param>
    protected void Step(bool rush = false)
    {
        if (rush)
            Thread.Sleep(1);
        Running.Step(waitForWork: !rush && Running.Clock.Step is not null);
    }

    protected void Until(string heard) => Until(() => Events.Contains(heard));

    protected void Wait(float seconds, bool rush = false)
    {
        double end = Running.Clock.SinceStart + seconds;
        Until(() => Running.Clock.SinceStart >= end, rush);
    }

    /// <summary>No game time passes while the bytes come.</summary>
    protected void UntilPartial(string name, long length)
    {
        Until(() => VQ_DownloadFile.DownloadState == DownloadStateE.Downloading, rush: true);
        Assert.True(
            SpinWait.SpinUntil(
                () => new FileInfo($"{Data}{name}.tempvq") is { Exists: true } partial && partial.Length >= length,
                60_000
            )
        );
    }

    protected string[] Lines
    {
        get
        {
            lock (Log)
                return [.. Log.Select(line => line.Text.TrimEnd('\n'))];
        }
    }

    protected string NextBox()
    {
        Until(() => Box is not null);
        return Box!;
    }

    /// <summary>Waits for the button and taps it with a finger.</summary>
    protected void Press(string button)
    {
        Until(() =>
            VQ_ViewManager.Exist<UIUpdateWindowView>() && Window.Find("SafeArea/" + button)!.Owner.ActiveInHierarchy
        );
        Step();
        InputReplay.Parse(["0 click SafeArea/" + button]).Step();
        Step(); // down
        Step(); // and up
    }

    protected void UntilGame() => Until(() => Heard.Contains("StartUp"));

    /// <summary>One start in which the player agrees to the download.</summary>
    protected void Install(params string[] settings)
    {
        Start(settings);
        Press(Ok);
        UntilGame();
    }

    /// <summary>Runs a later round as scripts do.</summary>
    protected void Round(int round)
    {
        Update.OnUpdateMainBegin(round);
        Until(() => Events[^1].StartsWith("OnDownloadSize"));
        Update.OnUpdateFileDownBegin();
        Until($"OnUpdateFinish {round} None");
    }

    /// <summary>
    /// Everything in a data folder that is not the log, the test's configuration, a note on how to mend other files, or kept
    /// for an update that may come back.
    /// </summary>
    protected static string[] FilesOf(string data) =>
        [
            .. Directory
                .EnumerateFiles(data, "*", SearchOption.AllDirectories)
                .Select(file => Path.GetRelativePath(data, file))
                .Where(name =>
                    !name.StartsWith("Log/")
                    && !name.StartsWith("withdrawn/")
                    && name is not ("Config/Application.ini" or "unpacked.txt" or "damaged.txt" or "fetched.txt")
                )
                .Order(StringComparer.Ordinal),
        ];

    protected string Read(string name) => File.ReadAllText(Data + name);

    public override void Dispose()
    {
        Running.Dispose();
        Server.Dispose();
        base.Dispose();
    }
}
