/*
 * Runs 108,000 scripted frames in one benchmark call to show whether memory keeps growing. Hour
 * starts an echo server and a game built from generated sources, connects them, loads the script
 * and then alternates the script's Frame with a game step. Report lets pending work settle,
 * collects both heaps and prints what is left, so its lines can be compared with each other.
 */
using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Configs;
using BenchmarkDotNet.Jobs;
using BenchmarkDotNet.Toolchains.InProcess.Emit;
using Stage;

namespace Bench;

/// <summary>
/// An hour of game time in which a script spawns monsters, fires effects, changes scenes and talks to its server.
/// Prints what is in memory after the first minute and every tenth, each time after the same quiet spell.
/// </summary>
[Config(typeof(Once))]
public class HourOfPlay
{
    private const int Kinds = 200;
    /// <summary>
    /// A minute counted in frames, 60 seconds of 30 each.
    /// </summary>
    private const int Minute = 60 * 30;

    /// <summary>
    /// Even frames destroy the monster requested 40 frames before and request another, so about 20
    /// live at a time: frame 42 destroys monster2 and requests monster42. Odd frames only load and
    /// unload an asset. The scene changes every 600 frames, three times a minute.
    /// </summary>
    private const string Play = """
        local Assets, Archives = VQ.Manager.VQ_ResourceManager, VQ.AB.VQ_ResourceManager_AB.GetInstance()
        local Clones, Cache = VQ.AB.VQ_SceneObject_AB, VQ.Manager.VQ_CacheManager.GetInstance()
        local monsters, frame, scene = {}, 0, nil

        Items = {} -- a game's tables: they make each round of the scripts' collector long
        for i = 1, 100000 do Items[i] = { id = i, name = 'item' .. i } end

        local function travel(to)
            Archives:LoadSceneAsync(to, function()
                Clones.Clear()
                Stage.Scenes.SceneManager.LoadScene(to)
                if scene then Archives:UnLoadSceneBundle(scene) end
                scene = to
            end)
        end

        function Frame()
            frame = frame + 1
            local kind = frame % KINDS
            if frame % 2 == 0 then
                Clones.DestroyLua(monsters[(frame - 40) % KINDS])
                Clones.CreateInstantiateAsyncLua('monster' .. kind, function(made) monsters[kind] = made end)
            else
                Assets.GetInstance():UnloadAsset(Assets.LoadAsset('monster' .. kind, 0))
            end
            Cache:Recycle('spark', Cache:New('spark', true), 0.5)
            VQ.Lua.VQ_MLayerMgr.SendAsk(100 + frame % 5, ('x'):rep(frame % 300), function(text) return #text + frame end)
            if frame % 600 == 0 then travel('land' .. frame / 600 % 3) end
        end
        """;

    /// <summary>
    /// Dry measures a single cold iteration, which is enough because Hour prints its own figures.
    /// </summary>
    private sealed class Once : ManualConfig
    {
        public Once() => AddJob(Job.Dry.WithToolchain(InProcessEmitToolchain.Instance));
    }

    [Benchmark]
    public void Hour()
    {
        using EchoServer server = new();
        using ArchiveGame game = new(Sources());
        ArchiveGame.Connect(server);
        // The number put in for KINDS must match the templates that Sources yields, since the
        // script builds their names from it.
        game.Scripts.DoString(Play.Replace("KINDS", Kinds.ToString()));
        using var frame = game.Scripts.GetFunction("Frame")!;
        for (int minute = 1; minute <= 60; minute++)
        {
            for (int i = 0; i < Minute; i++)
            {
                frame.Call();
                game.Step();
            }
            if (minute == 1 || minute % 10 == 0)
                Report(game, minute);
        }
    }

    /// <summary>
    /// Monsters have a mesh each but share ten materials: monster17 uses body17 and skin7. The
    /// three scenes reuse the first meshes and materials.
    /// </summary>
    private static IEnumerable<(string, string)> Sources()
    {
        yield return ("pack.json", """{ "archives": {} }""");
        yield return ("spark.template.json", "{}");
        for (int i = 0; i < Kinds; i++)
        {
            string look = $$"""
                "MeshFilter": { "SharedMesh": "body{{i}}" }, "MeshRenderer": { "SharedMaterials": ["skin{{i % 10}}"] }
                """;
            yield return (
                $"monster{i}.template.json",
                $$"""{ {{look}}, "children": [{ "name": "head" }, { "name": "tail" }] }"""
            );
            yield return ($"body{i}.asset.json", """{ "class": "Mesh", "Shapes": [{ "Shape": "Sphere" }] }""");
            if (i < 10)
                yield return ($"skin{i}.asset.json", """{ "class": "SceneMaterial", "Shader": "Stage/Lit" }""");
            if (i < 3)
                yield return ($"land{i}.scene.json", $$"""{ "objects": [{ {{look}} }] }""");
        }
    }

    private static void Report(ArchiveGame game, int minute)
    {
        for (int i = 0; i < 100; i++)
        {
            Thread.Sleep(1); // for the last replies
            game.Step();
        }
        // Finalizers and the script collector can each release what the other side still held, so
        // one round may not be enough.
        for (int i = 0; i < 2; i++)
        {
            GC.Collect();
            GC.WaitForPendingFinalizers();
            game.Step();
            game.Scripts.DoString("collectgarbage()");
        }
        // The managed total comes in bytes, the script's count already in kilobytes.
        double managed = GC.GetTotalMemory(true) / 1024.0;
        double scripts = game.Scripts.DoString<double>("return collectgarbage('count')");
        Console.WriteLine(
            $"// minute {minute}: {managed:N0} KB managed, {scripts:N0} KB in scripts, {Environment.WorkingSet >> 20} MB resident, "
                + $"{ObjectTable.OfType<StageObject>().Count} objects, {ObjectTable.OfType<AssetArchive>().Count} open archives"
        );
    }
}
