/*
 * Builds the made-up game once, before any lane starts, and serves all lanes from that one
 * instance. The constructor writes small Lua sources, has the Pack program turn them into an
 * installable package, and adds a script archive for each possible update under the package's
 * "words" folder, where Publication picks them up. After that the object's own state no longer
 * changes, so lanes can read it freely; only the console output in Report needs a lock.
 */
using System.Diagnostics;

namespace Storm;

/// <summary>What all installations share: the packed game, the place for their files, and the output.</summary>
internal sealed class Machine
{
    /// <summary>
    /// Publication reads words/N.stage3d when it publishes update N, so a server that publishes a
    /// 41st update fails with a missing file.
    /// </summary>
    private const int MostUpdates = 40;
    private const int MostDifferences = 5;

    /// <summary>Runs all later rounds of an update as a game does, and tells what has arrived.</summary>
    private const string Game = """
        GameMain = { OnApplicationFocus = function() end }
        function GameMain.StartUp()
            local update = VQ.Manager.VQ_DownloadManager.GetInstance()
            update.OnDownloadSizeSuccess = update.OnDownloadSizeSuccess + function() update:OnUpdateFileDownBegin() end
            update.OnDownloadSizeFailure = update.OnDownloadSizeFailure + function() update:OnUpdateMainEnd() end
            update.OnFileDownloadFailure = update.OnFileDownloadFailure + function() update:OnUpdateFileDownTryAgain() end
            local function after(round)
                if round < update:GetUpdateCountMax() then return update:OnUpdateMainBegin(round + 1) end
                print('> whole ' .. update:GetFullVersion() .. ' ' .. require('Data/Word'))
                Stage.Application.Quit()
            end
            update.OnUpdateFinish = update.OnUpdateFinish + after
            after(1)
        end
        """;

    private readonly string logs;

    /// <param name="logs">Where the client's log goes when there is a difference.</param>
    public Machine(string work, string logs, string content, bool hasPower)
    {
        (Work, HasPower, this.logs) = (work, hasPower, logs);
        string sources = work + "/sources";
        Write($"{sources}/game/scripts/Main.lua", "function Main() end");
        Write($"{sources}/game/scripts/Logic/GameMain.lua", Game);
        Write($"{sources}/game/scripts/Logic/Network.lua", "Network = {}");
        // The packaged script returns 0 and that of update N returns N. The game prints this
        // number after its full version, so the output shows which scripts really ran.
        Write($"{sources}/game/scripts/Data/Word.lua", "return 0");
        for (int update = 1; update <= MostUpdates; update++)
            Write($"{sources}/words/scripts/{update}/Word.lua", $"return {update}");
        Pack(sources + "/game", Package, "--base", content);
        Pack(sources + "/words", work + "/words");
        // File.Copy creates no folders, so this one must exist before the loop.
        Directory.CreateDirectory(Package + "/words");
        for (int update = 1; update <= MostUpdates; update++)
            File.Copy($"{work}/words/files/lua/x64/lua_{update}.stage3d", $"{Package}/words/{update}.stage3d");
    }

    public string Work { get; }
    public string Package => Work + "/package";

    /// <summary>Whether the disks can lose their power.</summary>
    public bool HasPower { get; }

    private static void Write(string path, string text)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, text);
    }

    private static void Pack(params string[] arguments)
    {
        using Process pack = Process.Start(Path.Combine(AppContext.BaseDirectory, "Pack"), arguments);
        // ExitCode can be read only once the process has ended, and the steps after this one need
        // its output.
        pack.WaitForExit();
        if (pack.ExitCode != 0)
            throw new IOException("The game could not be packed.");
    }

    /// <summary>
    /// Only files are enumerated, so empty folders are not carried over. A file that already exists
    /// at the target makes the copy throw.
    /// </summary>
    public static void Copy(string from, string to)
    {
        foreach (string file in Directory.EnumerateFiles(from, "*", SearchOption.AllDirectories))
        {
            string copy = Path.Combine(to, Path.GetRelativePath(from, file));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(file, copy);
        }
    }

    /// <summary>Prints the differences, one a line, and keeps the log of the start that left them.</summary>
    public void Report(int seed, int round, List<string> story, List<string> differences, string[] log)
    {
        // Seed and round are in the name, so lanes with different seeds write different files and
        // need no lock here.
        string file = $"{logs}/seed-{seed}-round-{round}.log";
        Directory.CreateDirectory(logs);
        File.WriteAllLines(file, [.. story, .. differences, "", .. log]);
        // Keeps the lines of one report together when several lanes report at once.
        lock (this)
        {
            string place = $"seed {seed} round {round}";
            Console.WriteLine($"{place}: {string.Join(", then ", story)}");
            foreach (string difference in differences.Take(MostDifferences))
                Console.WriteLine($"{place}:   {difference}");
            // With 8 differences, five are printed and this line says "and 3 more"; the file has
            // all 8.
            if (differences.Count > MostDifferences)
                Console.WriteLine($"{place}:   and {differences.Count - MostDifferences} more in {file}");
        }
    }
}
