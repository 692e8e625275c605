using AppFrame;
using Packer;
using Player;
using Stage;
using Tests;

namespace Client.Tests;

/// <summary>The whole program on the content that every game starts from, with a few scripts of its own that print what they hear.</summary>
public sealed class StartTests() : HostTest(Content.Value)
{
    private const string Mark = "> ";

    private static readonly Lazy<string> Content = new(() => Pack("start", new()
    {
        ["Runtime.lua"] = "",
        ["Main.lua"] = "print('> Main.lua') function Main() print('> Main') end",
        ["Logic/GameMain.lua"] = """
            print('> Logic/GameMain')
            GameMain = {}
            for _, name in ipairs { 'StartUp', 'OnApplicationFocus', 'OnApplicationPause', 'OnWantsToQuit', 'OnApplicationQuit' } do
                GameMain[name] = function(value) print('> ' .. name .. ' ' .. tostring(value)) return false end
            end
            """,
        ["Logic/Network.lua"] = "print('> Logic/Network')",
    }));

    private static string Pack(string name, Dictionary<string, string> scripts)
    {
        _ = typeof(Main).Assembly; // content is checked against the classes that are loaded
        string folder = Directory.CreateTempSubdirectory("client-test-").FullName;
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Directory.Delete(folder, true);
        foreach (var (path, text) in scripts)
        {
            string file = Path.Combine(folder, name, "scripts", path);
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            File.WriteAllText(file, text);
        }
        Assert.Empty(ContentPacker.Pack([Repository.File("content/boot"), Path.Combine(folder, name)], Path.Combine(folder, "content")));
        return Path.Combine(folder, "content");
    }

    private IEnumerable<string> Heard => Log.Where(line => line.Text.StartsWith(Mark)).Select(line => line.Text[Mark.Length..]);

    private void PutInDataFolder(string name, byte[] bytes) => WholeFile.Write(Util.DataPath + name, bytes);

    [Fact]
    public void Scripts_start_in_order_and_hear_the_program_until_it_ends()
    {
        ClientProgram.Start(Host);
        Host.SetFocus(false);
        Host.SetFocus(true);
        StepUntil(() => Heard.Any(what => what.StartsWith("StartUp")), "the game's start");
        Host.SetFocus(false);
        Host.SetPaused(true);
        Application.Quit();
        Assert.True(Host.WantsToEnd);
        Host.Dispose();
        Assert.Equal(["Main.lua", "Main", "Logic/GameMain", "Logic/Network", "StartUp nil", "OnApplicationFocus false", "OnApplicationPause true", "OnWantsToQuit nil", "OnApplicationQuit nil"], Heard);
    }
}
