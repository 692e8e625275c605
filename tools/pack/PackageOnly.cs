using Packer;
using VQ.Manager;

namespace Pack;

/// <summary>
/// What players have only from the installed package. An update consists of files, so it brings assets as archives, and
/// only to a client that reads those. Nor can it replace what the client shows or reads before it updates.
/// </summary>
internal static class PackageOnly
{
    public const string WayOut =
        "Set EnableUseBundle = true here and \"archives\": {} in pack.json, and ship that as a new package. Its updates bring everything.";

    private const string ArchivesManifest = "vq_manifest.bundle";

    /// <param name="installed">The packed content that players have.</param>
    /// <param name="all">The packed content that they are to get.</param>
    /// <returns>An error for each file whose change would not reach them, with the way out.</returns>
    public static IEnumerable<SourceError> Changes(string installed, string all)
    {
        GameConfiguration old = new(installed);
        if (!old.Text.AsSpan().SequenceEqual(new GameConfiguration(all).Text))
            yield return new(
                GameConfiguration.Source,
                0,
                "An update cannot replace this file. Take back the change, or ship it with the next package."
            );
        bool readsArchives = old.ReadsArchives;
        if (readsArchives && !File.Exists($"{all}/files/{ArchivesManifest}"))
            yield return new("pack.json", 0, "Players' games read asset archives: add \"archives\": {}.");

        ListedResource[] known = ListedResource.Read(installed);
        ListedResource[] wanted = ListedResource.Read(all);
        if (FirstScene(known) != FirstScene(wanted))
            yield return new(
                "pack.json",
                0,
                "The program begins with the package's first scene. Keep it in \"scenes\"."
            );
        HashSet<string>? kept = readsArchives ? NeededByClient(known) : null;
        HashSet<(string, string, string)> unchanged = [.. known.Select(Identity)];
        string[] lost =
        [
            .. wanted
                .Where(asset => !unchanged.Contains(Identity(asset)) && kept?.Contains(asset.Path) != false)
                .Select(asset => asset.Source)
                .Distinct(),
        ];
        foreach (string source in lost)
            yield return new(
                source,
                0,
                readsArchives
                    ? "The client loads this from the package, so an update cannot change it. Take back the change, or ship it with the next package."
                    : "An update cannot bring this to players, whose game reads no asset archives."
            );
        if (lost.Length > 0 && !readsArchives)
            yield return new(
                GameConfiguration.Source,
                0,
                WayOut + " Until then, publish only scripts, actions and the folder \"files\"."
            );
    }

    private static string FirstScene(ListedResource[] assets) => Array.Find(assets, asset => asset.IsScene)?.Path ?? "";

    private static (string, string, string) Identity(ListedResource asset) => (asset.Path, asset.Type, asset.Hash);

    /// <summary>
    /// The paths of the client's own assets and of all that they refer to. Shaders are not among them: those of an
    /// archive replace the packaged ones.
    /// </summary>
    private static HashSet<string> NeededByClient(ListedResource[] known)
    {
        var byPath = known.Where(asset => asset.Type != typeof(Stage.Shader).FullName).ToLookup(asset => asset.Path);
        HashSet<string> needed = [];
        Queue<string> open = new([FirstScene(known), .. PackagedAssets.Names]);
        while (open.TryDequeue(out string? path))
            if (byPath.Contains(path) && needed.Add(path))
                foreach (string use in byPath[path].SelectMany(asset => asset.Uses))
                    open.Enqueue(use);
        return needed;
    }
}
