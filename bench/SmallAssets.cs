/*
 * Measures loading a thousand small text assets by name, with reading a plain file as the
 * baseline. Start creates a game with two sets of names, of which only "shared/" is listed under
 * an archive in pack.json. LoadAndGiveBack loads one set and destroys it again, so that the next
 * invocation finds nothing loaded, while LoadedBefore gives nothing back and so repeats requests
 * for assets it already holds.
 */
using BenchmarkDotNet.Attributes;
using Stage;
using VQ.AB;
using VQ.Manager;

namespace Bench;

/// <summary>
/// A thousand texts of a kilobyte by name, none of them loaded before, against the same bytes by position from one
/// plain file.
/// </summary>
[MemoryDiagnoser]
public class SmallAssets
{
    private const int Count = 1000;
    private const int Size = 1024;

    private static readonly string[] Shared = Names("shared");
    private static readonly string[] Own = Names("own");
    private readonly StageObject[] loaded = new StageObject[Count];
    private ArchiveGame game = null!;

    [GlobalSetup]
    public void Start()
    {
        Random random = new(1);
        // The letters are plain ASCII, so 1024 characters take 1024 bytes in a file and PlainFile
        // can find a text at i * Size.
        string Text() => random.GetString("abcdefghijklmnopqrstuvwxyz ", Size);
        game = new([
            ("pack.json", """{ "archives": { "permanent": { "holds": ["shared/"] } } }"""),
            .. Shared.Concat(Own).Select(name => (name + ".txt", Text())),
        ]);
        // Fresh random texts, not those of the assets; only the amount read has to agree.
        File.WriteAllText(game.Folder + "/plain", string.Concat(Shared.Select(_ => Text())));
    }

    [Benchmark(Baseline = true, OperationsPerInvoke = Count)]
    public void PlainFile()
    {
        using var file = File.OpenHandle(game.Folder + "/plain");
        for (int i = 0; i < Count; i++)
            RandomAccess.Read(file, new byte[Size], i * Size);
    }

    [Benchmark(OperationsPerInvoke = Count)]
    public void OneArchive() => LoadAndGiveBack(Shared);

    /// <summary>With the opening and closing of each archive.</summary>
    [Benchmark(OperationsPerInvoke = Count)]
    public void AnArchiveEach() => LoadAndGiveBack(Own);

    [Benchmark(OperationsPerInvoke = Count)]
    public void LoadedBefore()
    {
        for (int i = 0; i < Count; i++)
            VQ_ResourceManager.LoadAsset<TextAsset>(Shared[i]);
    }

    [GlobalCleanup]
    public void End() => game.Dispose();

    /// <summary>
    /// For "own" this gives own/own0 to own/own999. Start adds ".txt" for the files, while loading
    /// uses the name without it.
    /// </summary>
    private static string[] Names(string folder) =>
        [.. Enumerable.Range(0, Count).Select(i => $"{folder}/{folder}{i}")];

    private void LoadAndGiveBack(string[] names)
    {
        // The whole set is loaded before anything is given back, so the thousand assets are held
        // at the same time.
        for (int i = 0; i < Count; i++)
            loaded[i] = VQ_ResourceManager.LoadAsset<TextAsset>(names[i])!;
        foreach (StageObject asset in loaded)
        {
            VQ_ResourceManager_AB.GetInstance().UnloadAsset(asset);
            StageObject.DestroyNow(asset); // an archive that stays open would answer with it again
        }
        // The frame after the unloading is part of the measured time.
        game.Step();
    }
}
