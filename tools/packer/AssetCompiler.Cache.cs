using System.Security.Cryptography;
using System.Text;

namespace Packer;

// Tracks what each compiler reads, and reuses its earlier result while none of that has changed.
internal sealed partial class AssetCompiler
{
    private readonly Dictionary<string, string> fileHashes = [];

    /// <summary>The inputs of the source that is being compiled, or between sources of all of them so far.</summary>
    private HashSet<CompilerInput> inputs = [];

    /// <summary>
    /// Runs <paramref name="work"/> and returns what it read. A compiler that keeps a result in memory for other
    /// sources keeps these inputs too, and passes them to <see cref="DependOn"/> whenever it reuses the result.
    /// </summary>
    public (T Result, HashSet<CompilerInput> Inputs) Track<T>(Func<T> work)
    {
        HashSet<CompilerInput> outer = inputs;
        inputs = [];
        try
        {
            return (work(), inputs);
        }
        finally
        {
            outer.UnionWith(inputs);
            inputs = outer;
        }
    }

    public void DependOn(IEnumerable<CompilerInput> more) => inputs.UnionWith(more);

    private T Reading<T>(CompilerInput input, T value)
    {
        inputs.Add(input);
        return value;
    }

    private IEnumerable<PackedAsset> CompileCached(string path, Func<IEnumerable<PackedAsset>> compile)
    {
        if (cache is null)
            return compile();
        if (cache.Read(path) is { } kept && kept.Inputs.All(row => Fingerprint(row.Input) == row.Fingerprint))
        {
            DependOn(kept.Inputs.Select(row => row.Input));
            Files.AddRange(kept.Files);
            return kept.Assets;
        }
        int filesBefore = Files.Count;
        var countsBefore = (Errors.Count, assets.Count);
        var (made, read) = Track(() => Reading(new(InputKind.File, path), compile().ToArray()));
        // A compiler that reported errors or edited the list of assets did more than an entry can replay.
        if ((Errors.Count, assets.Count) != countsBefore)
            return made;
        CompileResult result = cache.Write(
            path,
            new([.. read.Select(input => (input, Fingerprint(input)))], made, [.. Files[filesBefore..]])
        );
        Files.RemoveRange(filesBefore, Files.Count - filesBefore);
        Files.AddRange(result.Files);
        return result.Assets;
    }

    private string Fingerprint(CompilerInput input) =>
        input.Kind switch
        {
            InputKind.File => sources.Files.ContainsKey(input.Path) ? HashOfFile(input.Path) : "",
            InputKind.Existence => sources.Files.ContainsKey(input.Path).ToString(),
            InputKind.AllPaths => Hash(Encoding.UTF8.GetBytes(string.Join('\n', PathsWithoutScripts))),
            InputKind.Asset => Hash(assets.Where(asset => asset.Path == input.Path)),
            _ => Hash(assets),
        };

    private string HashOfFile(string path) =>
        fileHashes.TryGetValue(path, out string? known)
            ? known
            : fileHashes[path] = Hash(File.ReadAllBytes(sources.Files[path]));

    private static string Hash(byte[] bytes) => Convert.ToHexStringLower(SHA256.HashData(bytes));

    /// <param name="key">Bytes that go in front of the assets.</param>
    public static string Hash(IEnumerable<PackedAsset> compiled, byte[]? key = null)
    {
        using SHA256 hash = SHA256.Create();
        using (BinaryWriter to = new(new CryptoStream(Stream.Null, hash, CryptoStreamMode.Write)))
        {
            to.Write(key ?? []);
            foreach (PackedAsset asset in compiled)
                CompileResult.DescribeAsset(to, asset);
        }
        return Convert.ToHexStringLower(hash.Hash!);
    }
}
