/*
 * Compiles bank sources into bank files, and the tables that lead from a sound name to its event
 * and bank. Gather drives it: each source passes through Compile, which claims the sound names of
 * its events, unpacks the clips they play and writes the bank. One instance serves all banks of a
 * run, because sound names must be unique across banks and the clips to remove are known only
 * after the last bank. The tables are built last, from the banks that compiled without an error.
 */
using Stage;
using Stage.Audio;
using Stage.Content;
using StageAudio;

namespace Packer;

/// <summary>
/// Turns each "Name.bank.json" into the file "Audio/Name.bank" with the sounds that its events use, and writes the
/// three tables by which the client finds sounds and banks.
/// </summary>
internal sealed class BankCompiler
{
    public const string Ending = ".bank.json";

    /// <summary>
    /// AtStart and Keep each put the bank's name into a table of their own. OnDemand puts it into
    /// neither, and such a bank is listed only with its sounds and its size.
    /// </summary>
    private enum BankLoad
    {
        OnDemand,
        AtStart,
        Keep,
    }

    private sealed record CompiledBank(string Name, BankLoad Load, int Size, string[] Events);

    private readonly AssetCompiler compiler;
    /// <summary>
    /// A copy of the clips by path, made before any are removed from the compiler's assets. A path
    /// that is not in it gives an empty group, not an exception.
    /// </summary>
    private readonly ILookup<string, PackedAsset> clips;
    private readonly HashSet<string> usedClips = [];
    private readonly List<CompiledBank> banks = [];

    /// <summary>The source that defines each sound name.</summary>
    private readonly Dictionary<string, string> soundNames = [];

    private BankCompiler(AssetCompiler compiler)
    {
        this.compiler = compiler;
        clips = compiler.Assets.Where(asset => asset.Type == typeof(AudioClip)).ToLookup(asset => asset.Path);
    }

    /// <summary>
    /// Banks are compiled after all sounds, which they take out of the assets unless another asset uses them.
    /// </summary>
    public static IEnumerable<PackedAsset> Gather(AssetCompiler compiler)
    {
        BankCompiler all = new(compiler);
        // A failing bank is recorded with its path and skipped, so one run reports the errors of
        // all banks.
        foreach (string path in compiler.Paths.Where(IsBankSource))
            try
            {
                all.Compile(new(path, path[..^Ending.Length]));
            }
            catch (ContentException error)
            {
                compiler.Errors.Add(new(path, error.Line, error.Message));
            }
        // This has to follow the last bank, when the set is complete. A clip that some other asset
        // uses leaves the set here and so stays an asset of its own.
        all.usedClips.ExceptWith(compiler.Assets.SelectMany(asset => asset.Uses).Select(use => use.Path));
        compiler.Assets.RemoveAll(asset => asset.Type == typeof(AudioClip) && all.usedClips.Contains(asset.Path));
        return all.banks.Count > 0 ? all.Tables() : [];
    }

    private static bool IsBankSource(string path) =>
        path.EndsWith(Ending, StringComparison.OrdinalIgnoreCase)
        && !path.StartsWith("files/", StringComparison.Ordinal);

    private void Compile(SourceFile source)
    {
        string name = source.BareName + Bank.Extension;
        // Compared without the folder, since all banks are written to one folder and a second one
        // of that name would have the same target.
        if (banks.Exists(bank => bank.Name == name))
            throw new ContentException($"There is another bank named \"{source.BareName}\".");
        ContentRecord fields = ObjectSource.Record(compiler.ReadJson(source.Path), "A bank");
        ObjectSource.AllowOnly(fields, "A bank", "Load", "Events");
        BankLoad load = fields.Find("Load") is { } written ? AssetCompiler.Read<BankLoad>(written) : BankLoad.OnDemand;
        ContentRecord events = fields.Find("Events") is { } listed ? ObjectSource.Record(listed, "\"Events\"") : [];
        // Holds each sound once, however many events play it. Ordinal order makes the order of
        // sounds in the bank depend on their paths, not on that of the events.
        SortedDictionary<string, Sound> sounds = new(StringComparer.Ordinal);
        foreach (var (path, definition) in events)
        {
            ClaimSoundName(SoundNameOf(path), source, definition.Line);
            _ = new EventDefinition(definition, sound => FindSound(sound, sounds)); // checks it and collects its sounds
        }
        // The sounds are complete only now, after every event definition has been read through
        // FindSound.
        byte[] bytes = Bank.Write(name, sounds.Values, events);
        compiler.Files.Add(($"{AudioRuntime.BankSubFolder}/{name}", bytes));
        banks.Add(new(name, load, bytes.Length, [.. events.Select(one => one.Name)]));
    }

    /// <summary>
    /// "UI/Click" gives "Click". Without a slash LastIndexOf returns -1, so the whole path is the
    /// name. A path that ends with a slash gives an empty name, which ClaimSoundName rejects.
    /// </summary>
    private static string SoundNameOf(string eventPath) => eventPath[(eventPath.LastIndexOf('/') + 1)..];

    private void ClaimSoundName(string name, SourceFile source, int line)
    {
        if (name.Length == 0)
            throw new ContentException("An event's path ends with its sound name.", line);
        if (!soundNames.TryAdd(name, source.Path))
            throw new ContentException(
                $"{soundNames[name]} already has an event with the sound name \"{name}\".",
                line
            );
    }

    private Sound FindSound(ContentValue written, SortedDictionary<string, Sound> sounds)
    {
        string path = ObjectSource.Text(written);
        PackedAsset clip =
            clips[path].FirstOrDefault() ?? throw new ContentException($"There is no sound \"{path}\".", written.Line);
        usedClips.Add(path);
        return sounds.TryGetValue(path, out Sound? known) ? known : sounds[path] = SoundCompiler.Unpack(clip);
    }

    private IEnumerable<PackedAsset> Tables()
    {
        var sounds = banks.SelectMany(
            bank => bank.Events,
            (bank, path) => Row(SoundNameOf(path), Bank.EventPrefix + path, bank.Name)
        );
        // Rounds up to whole kilobytes: 1024 bytes give 1 KB and 1025 give 2 KB.
        var sizes = banks.Select(bank => Row(bank.Name, $"{(bank.Size + 1023) / 1024} KB"));
        return
        [
            .. Table("SoundData", [("SoundList", new(sounds.ToArray())), ("BanksSizeList", new(sizes.ToArray()))]),
            .. Table("QuaverBankWhiteList", [("WhiteBankList", NamesOf(BankLoad.AtStart))]),
            .. Table("QuaverSceneBankList", [("SceneBankList", NamesOf(BankLoad.Keep))]),
        ];
    }

    private ContentValue NamesOf(BankLoad load) =>
        Row([.. banks.Where(bank => bank.Load == load).Select(bank => bank.Name)]);

    private static ContentValue Row(params string[] texts) =>
        new(Array.ConvertAll(texts, text => new ContentValue(text)));

    /// <summary>
    /// The tables' classes belong to the client. Content that is packed without the client needs no tables.
    /// </summary>
    private static IEnumerable<PackedAsset> Table(string name, ContentRecord fields) =>
        ContentTypes.Find(name + "AssetObject") is { } type
            ? [AssetCompiler.Pack(new("*" + Ending, name), type, fields, [])]
            : [];
}
