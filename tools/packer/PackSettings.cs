using Stage.Content;

namespace Packer;

/// <summary>What "pack.json" at the root of the sources says about the whole.</summary>
/// <param name="Scenes">Scenes that come first, in this order; the program begins with the first of all.</param>
internal sealed record PackSettings(string[] Scenes)
{
    public const string FileName = "pack.json";

    public static PackSettings Read(Sources sources)
    {
        if (!sources.Files.TryGetValue(FileName, out string? file)) return new([]);
        ContentRecord settings = ObjectSource.Record(JsonSource.Parse(File.ReadAllBytes(file)), "pack.json");
        return new(settings.Find("scenes") is { } scenes ? [.. ObjectSource.List(scenes, "\"scenes\"").Select(ObjectSource.Text)] : []);
    }
}
