using Player;
using Stage;
using Tests;

namespace Client.Tests;

public sealed class StartTests() : GameTest(
    ("scripts/Main.lua", "print('> Main.lua') function Main() print('> Main') end"),
    ("scripts/Logic/GameMain.lua", """
        print('> Logic/GameMain')
        GameMain = { StartUp = function() print('> StartUp') end }
        for _, name in ipairs { 'OnApplicationFocus', 'OnApplicationPause', 'OnWantsToQuit', 'OnApplicationQuit' } do
            GameMain[name] = function(value) print('> ' .. name .. ' ' .. tostring(value)) return false end
        end
        UpdateBeat:Add(function() frames = (frames or 0) + 1 end)
        """),
    ("scripts/Logic/Network.lua", "print('> Logic/Network')"))
{
    [Fact]
    public void Scripts_start_in_order_and_hear_the_program_until_it_ends()
    {
        ClientProgram.Start(Host);
        Host.SetFocus(false);
        Host.SetFocus(true);
        StepUntil(() => Heard.Contains("StartUp"), "the game's start");
        object? before = Lua["frames"] ?? 0.0;
        Frames(3);
        Assert.Equal(3.0, (double)Lua["frames"]! - (double)before);
        Host.SetFocus(false);
        Host.SetPaused(true);
        Application.Quit();
        Assert.True(Host.WantsToEnd);
        Host.Dispose();
        Assert.Equal(["Main.lua", "Main", "Logic/GameMain", "Logic/Network", "StartUp", "OnApplicationFocus false", "OnApplicationPause true", "OnWantsToQuit nil", "OnApplicationQuit nil"], Heard);
    }

    [Fact]
    public void The_log_tells_the_way_to_the_game()
    {
        StartGame();
        string[] milestones =
        [
            "CG 播放完成回调", "OnLoadApplicationConfig", "CG 播放完成回调 True", "显示隐私协议提示界面 True", "OnServerConfigSuccess", "OnUpdateFinish => 1 = VersionIsZero", "准备 OnLoadLuaBundle : 2",
            "AddBundleAsync File Not Exists url", "AddBundleAsync File Not Exists url", "> Main.lua", "> StartUp",
        ];
        int at = 0;
        foreach (var (_, text) in Log) if (at < milestones.Length && text.StartsWith(milestones[at])) at++;
        Assert.True(at == milestones.Length, $"\"{milestones[Math.Min(at, milestones.Length - 1)]}\" is missing, or comes too early:\n{string.Join('\n', Log.Select(line => line.Text))}");
    }
}
