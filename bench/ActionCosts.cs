/*
 * Measures two things on separate hosts: loading a zip of encoded actions while frames run, and
 * playing one action on many characters. Run builds the zip in memory and gives it to
 * MeasureLoading, which times the game's loader and then the bare decoding loops on the same
 * bytes. MeasurePlaying times an empty frame first, then adds the characters, so that the
 * difference is their cost. All timings go through Best, which repeats the work and keeps the
 * fastest turn; lists and byte counts gathered inside the work therefore cover every turn, not
 * just the one reported.
 */
using System.Diagnostics;
using System.IO.Compression;
using AppFrame;
using GenPB;
using LuaRuntime;
using ProtoBuf;
using ScriptApi;
using Stage;
using static SkillEditor.ActionEnum;

namespace Bench;

/// <summary>
/// Loading 5,000 actions while frames run, against a bare loop that unzips and decodes them; and a frame in which 200
/// characters play an action, against as many bare script calls.
/// </summary>
internal static class ActionCosts
{
    private const int Actions = 5000;
    private const int Characters = 200;
    /// <summary>
    /// Best runs its work this often, so totals gathered over all turns are divided by it.
    /// </summary>
    private const int Turns = 5;

    public static void Run()
    {
        string folder = Directory.CreateTempSubdirectory("bench-").FullName;
        byte[] archive = BuildArchive();
        // This host runs in real time, because a stepped one waits for its workers in every frame.
        using (StageHost host = new(new HostOptions(folder, folder) { Headless = true }))
            MeasureLoading(host, archive);
        using (StageHost host = new(new HostOptions(folder, folder) { Headless = true, Step = 0.02f }))
            MeasurePlaying(host);
        // Both hosts use this folder, so it goes only after the second is disposed.
        Directory.Delete(folder, true);
    }

    /// <summary>
    /// Encodes one action with six commands. The seed changes the name, the duration and the sound,
    /// so the entries of the archive differ. A duration such as 1,004,999 is still exact, as a
    /// float holds whole numbers up to 16,777,216.
    /// </summary>
    private static MemoryStream EncodeAction(int seed)
    {
        int[] types =
        [
            CommandTypeE.Animation,
            CommandTypeE.Hold,
            CommandTypeE.Combo,
            CommandTypeE.CanMove,
            CommandTypeE.God,
            CommandTypeE.Sound,
        ];
        ActionSkillInfoWraperV1 action = new() { Name = $"Skill{seed}", TotalTime = 1e6f };
        foreach (int type in types)
            action.AddCommandList(
                new()
                {
                    CommandType = type,
                    DurationTime = 1e6f + seed,
                    SoundName = $"Hit{seed}",
                }
            );
        return action.ToMemoryStream();
    }

    private static byte[] BuildArchive()
    {
        MemoryStream bytes = new();
        // In create mode only one entry may be open at a time, so each entry is closed at the end
        // of its pass through the loop.
        using (ZipArchive archive = new(bytes, ZipArchiveMode.Create))
            for (int i = 0; i < Actions; i++)
            {
                using Stream entry = archive.CreateEntry($"Skill{i}.bytes").Open();
                EncodeAction(i).CopyTo(entry);
            }
        // Disposing the ZipArchive wrote its directory of entries and closed the stream. The bytes
        // are complete only now, and ToArray still works on a closed MemoryStream.
        return bytes.ToArray();
    }

    private static void MeasureLoading(StageHost host, byte[] archive)
    {
        WholeFile.Write(Util.DataPath + "ActionData/ActionData.zip", archive);
        // Both lists go on growing through all turns, so the median and the longest values are
        // taken over every load.
        List<double> frames = [];
        List<double> pauses = [];
        double ours = Best(() =>
        {
            // Fetched anew in each turn, because the turn before ended by calling Destory on the
            // instance.
            VQ_BinaryConfig actions = VQ_BinaryConfig.GetInstance();
            actions.LoadActionData();
            while (!actions.IsLoadActionConfigFinish)
            {
                // A collection stops the main thread whether it falls into a frame or between two.
                TimeSpan paused = GC.GetTotalPauseDuration();
                frames.Add(Milliseconds(host.Step));
                Thread.Sleep(1);
                pauses.Add((GC.GetTotalPauseDuration() - paused).TotalMilliseconds);
            }
            // Unloading and one last frame belong to the timed work, but not to the frame list.
            actions.Destory();
            host.Step();
        });
        double records = Best(() => DecodeAll(archive, ToRecord));
        double messages = Best(() => DecodeAll(archive, bytes => Serializer.Deserialize<ActionSkillInfoV1>(bytes)));
        Console.WriteLine($"loading: {ours:F0} ms; bare loop to records {records:F0} ms, to messages {messages:F0} ms");
        // Sorting puts the median in the middle and the longest frame last. Both lookups need at
        // least one frame to have run during loading.
        frames.Sort();
        Console.WriteLine($"frames meanwhile: median {frames[frames.Count / 2]:F2} ms, longest {frames[^1]:F1} ms");
        // The sum spans all turns, hence the division. The collection that Best forces before each
        // turn falls outside the measured spans and is not counted.
        Console.WriteLine(
            $"garbage collection: {pauses.Sum() / Turns:F0} ms a load, longest pause {pauses.Max():F1} ms"
        );

        static object ToRecord(MemoryStream bytes)
        {
            ActionSkillInfoWraperV1 action = new();
            action.FromMemoryStream(bytes);
            return action;
        }
    }

    private static void DecodeAll(byte[] bytes, Func<MemoryStream, object> decode)
    {
        // Keeps every decoded object alive until the end, so that collections have to trace them
        // as they would loaded data.
        List<object> all = [];
        using ZipArchive archive = new(new MemoryStream(bytes));
        foreach (ZipArchiveEntry entry in archive.Entries)
        {
            MemoryStream content = new((int)entry.Length);
            using (Stream from = entry.Open())
                from.CopyTo(content);
            // Copying left the position at the end, where a decoder would find nothing to read.
            content.Position = 0;
            all.Add(decode(content));
        }
    }

    private static void MeasurePlaying(StageHost host)
    {
        const int Frames = 20_000;
        using LuaState lua = new();
        LuaBinder.Install();
        LuaBinder.Bind(lua);
        using LuaFunction running = lua.DoString<LuaFunction>("return function(self, id) self.last = id end");
        using LuaTable table = lua.DoString<LuaTable>("return {}");
        // Taken before any character exists, as the baseline that is subtracted below.
        var idle = Frame(host.Step);
        // The name has to match the one given to AddAction below.
        VQ_BinaryConfig.GetInstance().LoadActionData("Skill", EncodeAction(0));
        for (int i = 0; i < Characters; i++)
        {
            ActionProcess player = new SceneObject("character").AddComponent<ActionProcess>();
            player.Attach(table);
            // All characters share one function and one table, the same pair that the bare loop
            // calls, so the two figures compare like with like.
            player.OnRunningSkillLua = running;
            player.AddAction("Skill", i, Vector3.Zero, -1);
        }
        var ours = Frame(host.Step);
        var bare = Frame(() =>
        {
            for (int i = 0; i < Characters; i++)
                running.Call(table, i);
        });
        Console.WriteLine(
            $"playing: {ours.Microseconds - idle.Microseconds:F1} µs and {ours.Bytes - idle.Bytes} bytes more than an "
                + $"empty frame; bare calls {bare.Microseconds:F1} µs"
        );

        // The time comes from the fastest turn, while the bytes are averaged over all turns. A
        // turn of 100 ms over 20,000 frames gives 5 µs. The byte division drops the remainder:
        // fewer than 100,000 bytes over the 100,000 frames show as 0. Allocations of other threads
        // are not included.
        static (double Microseconds, long Bytes) Frame(Action frame)
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            double best = Best(() =>
            {
                for (int i = 0; i < Frames; i++)
                    frame();
            });
            return (best * 1000 / Frames, (GC.GetAllocatedBytesForCurrentThread() - before) / (Frames * Turns));
        }
    }

    private static double Best(Action work) =>
        Enumerable
            .Range(0, Turns)
            .Min(_ =>
            {
                // Clears what earlier work left behind, so that this turn is less likely to pay
                // for collecting it.
                GC.Collect();
                return Milliseconds(work);
            });

    private static double Milliseconds(Action work)
    {
        long start = Stopwatch.GetTimestamp();
        work();
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }
}
