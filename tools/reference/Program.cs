/*
 * Writes the generated reference into the folder given as the only argument, replacing files of
 * the same name.
 */
using ApiReference;

if (args is not [string folder])
{
    Console.Error.WriteLine("usage: Reference DIR");
    return 2;
}
Directory.CreateDirectory(folder);
Dictionary<string, string> files = ScriptReference.Write();
foreach (var (name, text) in files)
    File.WriteAllText(Path.Combine(folder, name), text);
Console.WriteLine($"Wrote {files.Count} files to {folder}");
return 0;
