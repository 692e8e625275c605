using Packer;
using Stage;

namespace Tests;

/// <summary>
/// Packs content for the tests of a class. A packer error fails the test; the files go when the process ends.
/// </summary>
internal static class PackedContent
{
    /// <summary>Packs each folder of the source tree under its own name, without its subfolders.</summary>
    public static string Of(params string[] folders) =>
        From(source =>
        {
            foreach (string folder in folders)
            {
                string to = Directory.CreateDirectory(Path.Combine(source, Path.GetFileName(folder))).FullName;
                foreach (string file in Directory.EnumerateFiles(Repository.File(folder)))
                    File.Copy(file, Path.Combine(to, Path.GetFileName(file)));
            }
        });

    public static string OfTexts(params (string Path, string Text)[] files) =>
        From(source =>
        {
            foreach (var (path, text) in files)
                WholeFile.Write(Path.Combine(source, path), text);
        });

    /// <param name="write">Fills the empty source folder that it is given.</param>
    /// <param name="below">Source folders that lie below that one.</param>
    public static string From(Action<string> write, params string[] below) => From(write, null, below);

    /// <param name="writeMap">Needed by sources that ask for a bundle map.</param>
    public static string From(Action<string> write, BundleMapWriter? writeMap, params string[] below)
    {
        string root = Directory.CreateTempSubdirectory("packed-").FullName;
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Directory.Delete(root, true);
        string source = Directory.CreateDirectory(Path.Combine(root, "source")).FullName;
        write(source);
        Assert.Empty(ContentPacker.Pack([.. below, source], Path.Combine(root, "out"), writeMap: writeMap));
        return Path.Combine(root, "out");
    }
}
