/// <summary>The manifest of one archive, as a build tool would describe it. The loaders do not read it.</summary>
public class VQ_ManifestInfo
{
    public record struct _FileHash(string version, string Hash);

    public record struct _Hashes(_FileHash FileHash, _FileHash TypeHash);

    public record struct Script(string instance, string file, string id, string type);

    public record struct _ClassTypes(string Class, Script Script);

    public record struct _AssemblyInfo(string AssemblyName, string ClassName);

    public int FormatVersion { get; set; }
    public string Checksum { get; set; } = "";
    public _Hashes Hashes { get; set; }
    public string HashAppended { get; set; } = "";
    public List<_ClassTypes> ClassTypes { get; set; } = [];
    public List<_AssemblyInfo> ReferencedClasses { get; set; } = [];
    public List<string> Assets { get; set; } = [];
    public List<string> Dependencies { get; set; } = [];

    /// <summary>Returns the dependencies' file names without folders and extensions.</summary>
    public List<string> GetDependencies() => Dependencies.ConvertAll(path => Path.GetFileNameWithoutExtension(path));
}
