using Packer;

namespace Tests;

/// <summary>Folders of the source tree, packed for a test.</summary>
internal static class PackedContent
{
    /// <summary>Packs each folder under its own name, without its subfolders.</summary>
    public static string Of(params string[] folders)
    {
        string root = Directory.CreateTempSubdirectory("packed-").FullName;
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Directory.Delete(root, true);
        foreach (string folder in folders)
        {
            string to = Directory.CreateDirectory(Path.Combine(root, "source", Path.GetFileName(folder))).FullName;
            foreach (string file in Directory.EnumerateFiles(Repository.File(folder)))
                File.Copy(file, Path.Combine(to, Path.GetFileName(file)));
        }
        Assert.Empty(ContentPacker.Pack([Path.Combine(root, "source")], Path.Combine(root, "out")));
        return Path.Combine(root, "out");
    }
}
