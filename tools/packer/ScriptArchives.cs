using Stage;
using Stage.Assets;
using Stage.Content;

namespace Packer;

/// <summary>
/// Packs the scripts of each folder into one archive: "lua" for the root, "lua_logic" for the folder "Logic". Inside, a
/// script is found by its file's name plus ".bytes".
/// </summary>
internal static class ScriptArchives
{
    public const string Folder = "lua/x64";
    public const string Extension = ".stage3d";

    /// <param name="scripts">Path below the script folder, and the file.</param>
    /// <returns>Path and bytes of each archive.</returns>
    public static IEnumerable<(string Path, StoredBytes Bytes)> Build(IEnumerable<(string Path, string File)> scripts)
    {
        foreach (
            var group in scripts
                .GroupBy(script => Archive(script.Path))
                .OrderBy(group => group.Key, StringComparer.Ordinal)
        )
        {
            var twice = group
                .GroupBy(script => Path.GetFileName(script.Path), StringComparer.OrdinalIgnoreCase)
                .FirstOrDefault(same => same.Count() > 1);
            if (twice is not null)
                throw new ContentException(
                    $"{string.Join(" and ", twice.Select(s => s.Path))} would share the archive {group.Key}."
                );
            using MemoryStream archive = new();
            PackFile.Write(
                archive,
                [
                    .. group
                        .OrderBy(script => script.Path, StringComparer.Ordinal)
                        .Select(script =>
                            (
                                new PackEntry(
                                    Path.GetFileName(script.Path) + ".bytes",
                                    typeof(TextAsset).FullName!,
                                    []
                                ),
                                PackedAsset.Payload([], to => to.Write(File.ReadAllBytes(script.File)))
                            )
                        ),
                ]
            );
            yield return ($"{Folder}/{group.Key}{Extension}", archive.ToArray());
        }
    }

    private static string Archive(string path)
    {
        int slash = path.LastIndexOf('/');
        return slash < 0 ? "lua" : "lua_" + path[..slash].ToLowerInvariant().Replace('/', '_');
    }
}
