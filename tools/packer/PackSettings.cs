using Stage.Content;

namespace Packer;

/// <summary>
/// The settings in "pack.json" at the root of the sources. An omitted setting keeps its value from the base folders.
/// </summary>
/// <param name="Scenes">Scenes that come first, in this order; the program begins with the first of all.</param>
/// <param name="LeaveOut">Folders that hold no content.</param>
/// <param name="Archives">
/// The archives that group several assets. If null, no archives are written and assets are only packaged.
/// </param>
/// <param name="BundleMap">The archives also get the map that the second loader generation reads.</param>
internal sealed record PackSettings(string[] Scenes, string[] LeaveOut, List<ArchiveGroup>? Archives, bool BundleMap)
{
    public const string FileName = "pack.json";

    public static PackSettings Read(Sources sources)
    {
        PackSettings settings = new([], [], null, false);
        foreach (
            var (name, value) in sources
                .Layers(FileName)
                .SelectMany(file => ObjectSource.Record(JsonSource.Parse(File.ReadAllBytes(file)), FileName))
        )
            settings = name switch
            {
                "scenes" => settings with { Scenes = Texts(value) },
                "leaveOut" => settings with { LeaveOut = Texts(value) },
                "archives" => settings with
                {
                    Archives =
                    [
                        .. ObjectSource
                            .Record(value, "\"archives\"")
                            .Select(group => ReadGroup(group.Name, group.Value)),
                    ],
                },
                "bundleMap" => settings with
                {
                    BundleMap =
                        value.Data as bool?
                        ?? throw new ContentException("\"bundleMap\" is true or false.", value.Line),
                },
                _ => throw new ContentException($"There is no setting \"{name}\".", value.Line),
            };
        return settings;
    }

    private static ArchiveGroup ReadGroup(string name, ContentValue value)
    {
        ContentRecord group = ObjectSource.Record(value, "An archive");
        ObjectSource.AllowOnly(group, "An archive", "holds", "permanent");
        return new(
            name.ToLowerInvariant(),
            Texts(group.Find("holds") ?? throw new ContentException($"{name} \"holds\" a list of paths.", value.Line)),
            group.Find("permanent")?.Data is true
        );
    }

    private static string[] Texts(ContentValue list) => [.. ObjectSource.List(list, "This").Select(ObjectSource.Text)];
}

/// <summary>An archive that holds all assets whose source path begins with one of these.</summary>
internal sealed record ArchiveGroup(string Name, string[] Holds, bool IsPermanent);
