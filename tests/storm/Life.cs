using System.Net;
using System.Net.Sockets;

namespace Storm;

/// <summary>
/// One installation of the game, from its first start through all that can happen to it. Each round publishes something,
/// disturbs some starts, and then compares the disk with the published lists after a start that nothing disturbs.
/// </summary>
internal sealed class Life : IDisposable
{
    private const int ConfigServer = 2;

    private static readonly string[] Taps =
    [
        .. Enumerable.Range(1, 3000).Select(second => $"{second} click 706,245"), // "OK" as well as "Try again"
    ];
    private static readonly string[] Repair = ["0 click SafeArea/btn_Fix", "0 click Messagebox/Image/BtnOk"];

    private readonly int seed;
    private readonly Machine machine;
    private readonly string folder;
    private readonly Disk disk;
    private readonly Publication publication;

    /// <summary>Two content servers, and the one with the settings.</summary>
    private readonly Mirror?[] servers = new Mirror?[3];

    /// <summary>Each only holds a port, so that nobody else takes it while its server is stopped.</summary>
    private readonly Socket[] ports = new Socket[3];
    private readonly List<string> story = [];

    /// <summary>A file that is lost twice is left to the game, which may have deleted it.</summary>
    private readonly HashSet<string> damaged = [];
    private Random random = new();
    private ClientRun? client;
    private int round;

    public Life(int seed, Machine machine)
    {
        (this.seed, this.machine) = (seed, machine);
        folder = $"{machine.Work}/seed-{seed}";
        Machine.Copy(machine.Package, folder + "/package");
        disk = new(folder + "/disk", machine.HasPower);
        disk.Format();
        publication = new(folder + "/server", folder + "/package", new(seed));
        File.WriteAllLines(folder + "/taps", Taps);
        File.WriteAllLines(folder + "/repair", [.. Repair, .. Taps]);
        Directory.CreateDirectory(folder + "/server");
        for (int i = 0; i < ports.Length; i++)
        {
            ports[i] = new(SocketType.Stream, ProtocolType.Tcp);
            ports[i].SetSocketOption(SocketOptionLevel.Socket, SocketOptionName.ReuseAddress, true);
            ports[i].Bind(new IPEndPoint(IPAddress.Loopback, 0));
        }
        string settings = folder + "/package/files/Config/Application.ini";
        string[] lines = File.ReadAllLines(settings);
        Set("RemotConfigServer", $"http://127.0.0.1:{PortOf(ConfigServer)}/config");
        Set("HttpRetryTimes", "0");
        Set("HttpRetryTime", "1");
        File.WriteAllLines(settings, lines);
        void Set(string key, string value) =>
            lines[Array.FindIndex(lines, line => line.StartsWith(key + " "))] = $"{key} = {value}";
    }

    private string Data => disk.Folder + "/data/hostdata/";

    /// <summary>Plays the next round. Returns false if there was a difference.</summary>
    public bool PlayRound()
    {
        round++;
        random = new(seed * 1000 + round);
        story.Clear();
        bool isWhole = Play();
        if (!isWhole)
            disk.Format(); // so that one fault does not show again in all later rounds
        return isWhole;
    }

    private bool Play()
    {
        Publish();
        if (random.Next(6) == 0)
            DamageFiles();
        for (int disturbed = random.Next(4); disturbed > 0; disturbed--)
            DisturbStart();
        if (random.Next(5) == 0)
            Withdraw();
        if (!FinishStart(random.Next(2), AnyMood()))
            return false;
        if (machine.HasPower && random.Next(2) == 0)
        {
            int wait = random.Next(3500);
            Thread.Sleep(wait);
            disk.CutPower();
            disk.Restart();
            Tell($"power cut {wait} ms after the end");
            if (!FinishStart(random.Next(2), AnyMood()))
                return false;
        }
        if (random.Next(3) != 0)
            return true;
        SetMood(0, Mood.Stopped);
        SetMood(1, Mood.Stopped);
        Tell("both content servers stopped");
        return ReachGame();
    }

    private void Tell(string what) => story.Add(what);

    private void Publish()
    {
        for (int updates = random.Next(10) < 7 ? 1 : random.Next(2, 4); updates > 0; updates--)
            publication.Publish();
        Offer();
    }

    private void Offer()
    {
        string[] mirrors = [$"http://127.0.0.1:{PortOf(0)}", $"http://127.0.0.1:{PortOf(1)}"];
        publication.WriteSettings(mirrors);
        Tell($"update {publication.Offered} of {publication.Newest}");
    }

    /// <summary>A client that has the newest update completely would keep it.</summary>
    private void Withdraw()
    {
        string list = Data + "update.txt";
        if (File.Exists(list) && File.ReadLines(list).First() == $"#version1.0.0.{publication.Offered}")
            return;
        publication.Withdraw();
        Offer();
    }

    private int PortOf(int server) => ((IPEndPoint)ports[server].LocalEndPoint!).Port;

    private Mood AnyMood() => random.Next(2) == 0 ? Mood.Sound : (Mood)random.Next((int)Mood.Old + 1);

    private void SetMood(int server, Mood mood)
    {
        servers[server]?.Dispose();
        servers[server] = null;
        if (mood == Mood.Stopped)
            return;
        // The old server's socket closes a moment after it.
        SpinWait.SpinUntil(() => (servers[server] = StartServer(PortOf(server), mood)) is not null, 10_000);
    }

    private Mirror? StartServer(int port, Mood mood)
    {
        try
        {
            return new(folder + "/server", port, mood, publication.Newest, random.NextDouble(), () => client?.Count());
        }
        catch (SocketException)
        {
            return null;
        }
    }

    /// <summary>A failing disk, or a player who tidies up.</summary>
    private void DamageFiles()
    {
        if (!Directory.Exists(Data))
            return;
        string[] files = [.. Directory.EnumerateFiles(Data, "*", SearchOption.AllDirectories).Where(IsOfGame).Order()];
        if (files.Length == 0)
            return;
        foreach (string file in random.GetItems(files, random.Next(1, 6)))
        {
            if (!damaged.Add(file))
                continue;
            bool isLost = random.Next(2) == 0;
            if (isLost)
                File.Delete(file);
            else
                using (FileStream content = File.OpenWrite(file))
                    content.SetLength(content.Length / 2);
            Tell($"{file[Data.Length..]} {(isLost ? "lost" : "cut")}");
        }
    }

    private bool IsOfGame(string file) => file[Data.Length..].Contains('/') && !file.StartsWith(Data + "Log/");

    /// <summary>A start that ends in the middle, by a kill or with the power, perhaps during a repair.</summary>
    private void DisturbStart()
    {
        Mood[] moods = [AnyMood(), AnyMood(), random.Next(4) == 0 ? AnyMood() : Mood.Sound];
        bool isUploading = random.Next(4) == 0;
        if (isUploading)
            moods[0] = moods[1] = Mood.Uploading;
        if (random.Next(6) == 0)
            moods[ConfigServer] = Mood.Stale;
        for (int i = 0; i < moods.Length; i++)
            SetMood(i, moods[i]);
        bool isRepair = random.Next(8) == 0;
        bool cutsPower = machine.HasPower && random.Next(3) == 0;
        int moment = random.Next(1, random.Next(2) == 0 ? 20 : 200);
        if (isUploading && random.Next(2) == 0)
            moment = int.MaxValue; // the start may take the list for whole, and end with it
        int delay = random.Next(3) == 0 ? random.Next(200) : random.Next(10);
        using ClientRun run = client = new(
            folder + "/package",
            disk.Folder + "/data",
            folder + (isRepair ? "/repair" : "/taps"),
            moment
        );
        string step = run.WaitForMoment();
        Thread.Sleep(delay);
        if (cutsPower)
            disk.CutPower();
        run.Kill();
        if (cutsPower)
            disk.Restart();
        string servers = string.Join(" and ", moods.Skip(1).Where(mood => mood >= Mood.Uploading));
        Tell(
            $"{(cutsPower ? "power cut" : "killed")}{(isRepair ? " in a repair" : "")} {step}{(servers == "" ? "" : ", " + servers)}"
        );
        client = null;
    }

    /// <summary>A start that must succeed, since one content server is sound, and a comparison.</summary>
    private bool FinishStart(int sound, Mood other)
    {
        SetMood(ConfigServer, Mood.Sound);
        SetMood(sound, Mood.Sound);
        SetMood(1 - sound, other);
        if (other != Mood.Sound)
            Tell($"content server {2 - sound} {other}");
        return ReachGame();
    }

    private bool ReachGame()
    {
        using ClientRun run = client = new(folder + "/package", disk.Folder + "/data", folder + "/taps");
        string reported = run.Finish();
        client = null;
        string wanted = $"1.0.0.{publication.Offered} {publication.Offered}";
        List<string> differences = reported == wanted ? [] : [$"the game should report \"{wanted}\", but: {reported}"];
        if (Directory.Exists(Data))
            differences.AddRange(
                new ListedFiles(folder + "/server", publication.Offered, folder + "/package").Compare(Data)
            );
        if (differences.Count > 0)
            machine.Report(seed, round, story, differences, run.Log);
        return differences.Count == 0;
    }

    public void Dispose()
    {
        client?.Dispose();
        foreach (Mirror? server in servers)
            server?.Dispose();
        Array.ForEach(ports, port => port.Dispose());
        disk.Dispose();
        Directory.Delete(folder, true);
    }
}
