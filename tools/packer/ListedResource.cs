using Stage;
using Stage.Assets;

namespace Packer;

/// <summary>A packaged resource, as a publisher compares it with the one that players have.</summary>
/// <param name="Type">The full name of its class.</param>
/// <param name="Source">The file it came from.</param>
/// <param name="Hash">Changes with its content.</param>
/// <param name="Uses">Paths of the assets that it refers to.</param>
public sealed record ListedResource(string Path, string Type, string Source, string Hash, string[] Uses)
{
    private const string ListName = "resources.txt";

    public bool IsScene => Type == AssetLibrary.SceneType;

    /// <summary>Reads the list that packing only files leaves in its target. The first scene comes first.</summary>
    public static ListedResource[] Read(string target) =>
        Array.ConvertAll(
            File.ReadAllLines(System.IO.Path.Combine(target, ListName)),
            line =>
            {
                string[] parts = line.Split('|');
                return new ListedResource(parts[0], parts[1], parts[2], parts[3], parts[4..]);
            }
        );

    /// <summary>Writes one line for each asset. No source has a "|" in its name.</summary>
    internal static void Write(string target, IEnumerable<PackedAsset> assets) =>
        WholeFile.Write(
            System.IO.Path.Combine(target, ListName),
            string.Concat(
                assets.Select(asset =>
                    string.Join(
                        '|',
                        [
                            asset.Path,
                            asset.TypeName,
                            asset.Source,
                            AssetCompiler.Hash([asset]),
                            .. asset.Uses.Select(use => use.Path).Distinct(),
                        ]
                    ) + "\n"
                )
            )
        );
}
