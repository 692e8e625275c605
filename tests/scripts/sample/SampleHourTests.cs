using AppFrame;
using LuaRuntime;
using Stage;

namespace Scripts.Tests;

/// <summary>
/// Rounds of two minutes through meadow, wood and keep, with fights, weather and windows. The long run plays an hour
/// and compares its end with its tenth minute.
/// </summary>
public sealed class SampleHourTests : SampleTest
{
    private const string Round = """
        local World, Fight, Sky = require "World/World", require "Fight/Fight", require "World/Environment"
        local moves, weathers = { "Slash1", "Slash1", "Lightning", "Slash1", "Firebolts", "Dash" }, { "Rain", "Snow", "Dust", "Heat" }
        Kills = 0
        local Player = require "Fight/Player"
        local onKill = Player.onKill
        function Player:onKill(...) Kills = Kills + 1 return onKill(self, ...) end

        local function visit(x, z, seconds)
            for tick = 1, seconds * 2 do
                Fight.player.health = Fight.player:IsAlive() and 100 or 0
                if Vector3.Distance(World.hero.at, Vector3(x, World.hero.at.y, z)) > 6 then World.WalkTo(Vector3(x, 0, z))
                else Fight.player:Press(moves[tick % #moves + 1]) end
                Wait(0.5)
            end
        end

        function PlayRound(number)
            return StartRoutine(function()
                Sky.SetWeather(weathers[number % #weathers + 1])
                Sky.SetHour(number * 7 % 24)
                visit(0, 44, 20)
                visit(40, 50, 16)
                Sky.SetWeather(weathers[(number + 2) % #weathers + 1])
                visit(0, 91, 38)
                Sky.SetWeather("Clear")
                Sky.SetHour(10)
                World.WalkTo(Vector3(0, 0, -8))
                Wait(26)
                for _, window in ipairs { "UI/Bag", "UI/Settings" } do
                    require(window):Open()
                    Wait(1)
                    require(window):Close()
                end
                Wait(18)
            end)
        end
        """;

    private static readonly bool IsLong = Environment.GetEnvironmentVariable("LONG_TESTS") is not null;

    private static LuaState Lua => ApplicationFrame.Scripts!.lua!;

    [Fact]
    public void Play_leaves_nothing_behind()
    {
        EnterTown();
        Lua.DoString(Round);
        var (early, last) = IsLong ? (5, 30) : (2, 3);
        Dictionary<string, long> before = [];
        for (int round = 1; round <= last; round++)
        {
            Routine playing = Lua.DoString<Routine>($"return PlayRound({round})");
            while (!playing.IsDone)
            {
                // The client would reconnect after a silent real minute.
                foreach (SampleServer.HeroState player in Site.Game.Town.Players)
                    Site.Game.Town.Walk(new(player, null), player.At);
                Frames(250);
            }
            if (round == early)
                before = Measure();
        }
        Dictionary<string, long> after = Measure();
        string report = string.Join('\n', after.Select(now => $"{now.Key}: {before[now.Key]} to {now.Value}"));
        Console.WriteLine(report);
        Assert.True(Lua.DoString<int>("return Kills") >= 3 * last);
        // Pools and caches hold a little more or less, depending on the last fights.
        Assert.True(after.All(now => now.Value <= before[now.Key] * 1.1 + 2), report);
    }

    private Dictionary<string, long> Measure()
    {
        // The test's own copy of the log is no part of the game.
        lock (Log)
            Log.RemoveAll(line => line.Kind is LogKind.Log or LogKind.Warning || !SampleSite.IsRealError(line.Text));
        for (int i = 0; i < 3; i++)
        {
            GC.Collect();
            GC.WaitForPendingFinalizers();
            Frames(1);
            Lua.DoString("collectgarbage()");
        }
        return new()
        {
            ["managed KB"] = GC.GetTotalMemory(true) / 1024,
            ["script KB"] = Lua.MemoryKilobytes,
            ["objects"] = ObjectTable.OfType<StageObject>().Count,
            ["archives"] = ObjectTable.OfType<AssetArchive>().Count,
            ["sounds"] = Host.Audio.Mixer.VoiceCount,
            ["script references"] = Lua.ReferenceCount,
            ["objects that scripts hold"] = Lua.ObjectCount,
        };
    }
}
