using System.IO.Compression;
using System.Security.Cryptography;
using System.Text.RegularExpressions;

namespace Storm;

/// <summary>
/// A publisher with a made-up game. Each update changes, adds and removes files, and is written as a content server
/// serves it.
/// </summary>
internal sealed class Publication
{
    public const string Root = "1.0.0/Android";
    public const string ScriptArchive = "lua/x64/lua_data.stage3d";
    private const string Language = "LanguageJson/English.json";

    private static readonly string[] Folders = ["Res", "Base", "Maps/north", "Maps/south", "Music", "Res/icons"];

    private readonly string server;
    private readonly string package;
    private readonly Random random;
    private readonly int rounds;

    /// <summary>Whether files become folders, and the reverse. Most publishers never do that.</summary>
    private readonly bool isRestless;

    /// <summary>The files of the newest game, by the update that brought them as they are now.</summary>
    private readonly SortedDictionary<string, int> game = new(StringComparer.Ordinal);

    /// <summary>The lines of each update, oldest first, and the files inside its archives.</summary>
    private readonly List<List<string>> blocks = [];
    private readonly List<List<string>> contents = [];

    /// <summary>Files that came in an archive. No list can say that they are gone.</summary>
    private readonly HashSet<string> archived = [];
    private int named;

    /// <param name="package">The installed package; its folder "words" has a script archive for each update.</param>
    public Publication(string server, string package, Random random)
    {
        (this.server, this.package, this.random) = (server, package, random);
        rounds = random.Next(10) switch
        {
            < 6 => 1,
            < 8 => 2,
            _ => 3,
        };
        isRestless = random.Next(4) == 0;
    }

    /// <summary>The newest update, and the one that clients are to have.</summary>
    public int Newest => blocks.Count;
    public int Offered { get; private set; }

    public void Publish()
    {
        Offered = Newest + 1;
        List<string> block = [];
        blocks.Add(block);
        contents.Add([]);
        if (Newest == 1)
            PublishGame(block);
        else
            PublishChanges(block);
        byte[] language = File.ReadAllBytes($"{package}/files/{Language}");
        if (random.Next(3) == 0)
            Add(block, Language, [.. language, .. Enumerable.Repeat((byte)' ', random.Next(3))]);
        Add(block, ScriptArchive, File.ReadAllBytes($"{package}/words/{Newest}.stage3d"));

        Write("update.txt", ListOf(blocks));
        Write(
            "update.txt.bak",
            ListOf([.. blocks.Zip(contents, (lines, inside) => (List<string>)[.. lines, .. inside])])
        );
    }

    private static string ListOf(List<List<string>> blocks) =>
        string.Concat(blocks.Select((lines, i) => $"#version1.0.0.{i + 1}\n{string.Concat(lines)}").Reverse());

    /// <summary>
    /// Clients that have only a part of the newest update are to go back to the one before, or to the installed package.
    /// </summary>
    public void Withdraw() => Offered--;

    private void PublishGame(List<string> block)
    {
        contents[^1].AddRange(AddArchive(block, "Res/0_1.zip", NewNames(random.Next(60, 200))));
        contents[^1].AddRange(AddArchive(block, "Res/maps.zip", NewNames(random.Next(10, 40))));
        foreach (string name in NewNames(random.Next(5, 30)))
            Add(block, name, Small());
        for (int large = random.Next(1, 4); large > 0; large--)
            Add(block, $"Music/{large}.bank", Large());

        List<string> play = [];
        if (random.Next(2) == 0)
        {
            Add(play, "Play/film.bin", Large());
            string[] names = [.. NewNames(10).Select(name => "Play/" + name)];
            Write("Play/all.txt", string.Concat(AddArchive(play, "Play/all.zip", names)));
        }
        Write("SubUpdate.txt", "#version1.0.0.1\n" + string.Concat(play));
    }

    private void PublishChanges(List<string> block)
    {
        string[] changed = [.. Some(random.Next(1, 25)), .. NewNames(random.Next(12))];
        int zipped = random.Next(3) == 0 ? random.Next(changed.Length) : 0;
        if (zipped > 0)
            contents[^1].AddRange(AddArchive(block, $"Res/{Newest}_1.zip", changed[..zipped]));
        foreach (string name in changed[zipped..])
            Add(block, name, name.EndsWith(".bank") ? Large() : Small());

        foreach (string name in Some(random.Next(3)))
        {
            game.Remove(name);
            // Without its line, an archive's older file in its place would count again. And some publishers keep the line.
            if (!archived.Any(old => old == name || ListedFiles.Collide(old, name)) && random.Next(2) == 0)
                foreach (List<string> lines in blocks)
                    lines.RemoveAll(line => line.StartsWith(name + "|"));
        }
        if (!isRestless)
            return;
        if (random.Next(3) == 0 && Some(1) is [var file])
            AddInPlaceOfOthers(block, file + "/inside.dat");
        if (random.Next(3) == 0 && Some(1) is [var inside])
            AddInPlaceOfOthers(block, Path.GetDirectoryName(inside)!);
    }

    /// <summary>A file becomes a folder, or a folder a file; but not one that this same update brings.</summary>
    private void AddInPlaceOfOthers(List<string> block, string name)
    {
        if (name.Contains('/') && !game.Any(file => file.Value == Newest && ListedFiles.Collide(file.Key, name)))
            Add(block, name, Small());
    }

    private string[] Some(int count) =>
        [.. random.GetItems(game.Keys.ToArray(), Math.Min(count, game.Count)).Distinct().Where(name => !IsOwn(name))];

    private static bool IsOwn(string name) => name is ScriptArchive or Language || !name.Contains('/');

    private string[] NewNames(int count) =>
        [.. Enumerable.Range(0, count).Select(_ => $"{Folders[random.Next(Folders.Length)]}/{++named}.dat")];

    private byte[] Small() => Noise(random.Next(20) == 0 ? 0 : random.Next(1, 6000));

    private byte[] Large() => Noise(random.Next(300_000, 2_000_000));

    private byte[] Noise(int length)
    {
        byte[] bytes = new byte[length];
        random.NextBytes(bytes);
        return bytes;
    }

    private void Add(List<string> block, string name, byte[] content)
    {
        Write(name, content);
        string extension = Path.GetExtension(name).TrimStart('.');
        block.Add(Line(name, content, Newest == 1 && extension != "stage3d" ? random.Next(1, rounds + 1) : 1));
        if (extension != "zip")
            Remember(name);
    }

    private static string Line(string name, byte[] content, int batch) =>
        $"{name}|{Convert.ToHexStringLower(MD5.HashData(content))}|{content.Length}|{batch}|{Path.GetExtension(name).TrimStart('.')}|\n";

    /// <returns>The list of the files inside.</returns>
    private List<string> AddArchive(List<string> block, string name, string[] files)
    {
        List<string> inside = [];
        MemoryStream bytes = new();
        using (ZipArchive archive = new(bytes, ZipArchiveMode.Create))
            foreach (string file in files)
            {
                byte[] content = Small();
                using Stream entry = archive.CreateEntry(file).Open();
                entry.Write(content);
                inside.Add(Line(file, content, 1));
                Remember(file);
                archived.Add(file);
            }
        Add(block, name, bytes.ToArray());
        return inside;
    }

    /// <summary>A file takes the place of a folder of that name, and the reverse.</summary>
    private void Remember(string name)
    {
        foreach (string known in game.Keys.Where(known => ListedFiles.Collide(known, name)).ToArray())
            game.Remove(known);
        game[name] = Newest;
    }

    private void Write(string name, string text) => Write(name, System.Text.Encoding.UTF8.GetBytes(text));

    private void Write(string name, byte[] content)
    {
        string path = $"{server}/{Root}/{Newest}/{name}";
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllBytes(path, content);
    }

    /// <summary>Gives the settings as they were when an update was the newest.</summary>
    public static string OfferOnly(int update, string settings) =>
        Regex.Replace(settings, "HotNumber: [0-9]+", $"HotNumber: {update}");

    public void WriteSettings(params string[] mirrors)
    {
        Directory.CreateDirectory(server + "/config");
        File.WriteAllText(server + "/config/Application_NFT.yaml", "Versions: { 1.0.0: { Name: 1.0.0 } }");
        File.WriteAllText(
            server + "/config/Application.yaml",
            $$"""
            Versions:
              1.0.0:
                RemotRootPath: 1.0.0
                IsRedirect: true
                PlatformInfos: [{ Name: Android, HotNumber: {{Offered}}, HotCount: {{rounds}} }]
            General:
              HttpTimeout: 1
              HttpReadWriteTimeoutTimeout: 1
              DownTryAgainRetryTime: 2
              CDNS: [{{string.Join(", ", mirrors)}}]
            """
        );
    }
}
