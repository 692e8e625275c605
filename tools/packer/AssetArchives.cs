using System.Security.Cryptography;
using Stage;
using Stage.Assets;
using Stage.Content;

namespace Packer;

/// <summary>Packs assets into the archives that the client opens one by one, and writes the tables by which it finds them. An asset lies in
/// the archive of its own bare name, unless a group takes it; shaders lie in one archive, each scene in one of its own.</summary>
internal sealed class AssetArchives
{
    public const string Folder = "AssetArchives";
    private const string Shaders = "shader", ClipMark = "_clone@";
    private static readonly ArchiveGroup ShaderGroup = new(Shaders, [AssetCompiler.ShaderFolder], true);

    private sealed record Archive(string Name, bool IsScene, List<PackedAsset> Assets);

    private readonly List<ArchiveGroup> groups;
    private readonly byte[]? key;
    private readonly Dictionary<string, Archive> archives = [];
    private readonly Dictionary<PackedAsset, Archive> places = new(ReferenceEqualityComparer.Instance);

    public AssetArchives(List<PackedAsset> assets, List<ArchiveGroup> groups, byte[]? key)
    {
        (this.groups, this.key) = ([.. groups, ShaderGroup], key);
        foreach (PackedAsset asset in assets)
        {
            string name = Group(asset)?.Name ?? OwnName(asset);
            if (!archives.TryGetValue(name, out Archive? archive)) archives.Add(name, archive = new(name, asset.Type is null, []));
            if (archive.IsScene != asset.Type is null || archive.Assets.Find(other => Bare(other.Path) == Bare(asset.Path) && other.Type == asset.Type) is not null)
                throw new ContentException($"{asset.Source} and {archive.Assets[0].Source} would be one asset \"{Bare(asset.Path)}\" of the archive \"{name}\".");
            archive.Assets.Add(asset);
            places.Add(asset, archive);
        }
    }

    private static string Bare(string path) => path[(path.LastIndexOf('/') + 1)..].ToLowerInvariant();

    private ArchiveGroup? Group(PackedAsset asset) => asset.Type is null ? null : groups.Find(group => group.Holds.Any(start => asset.Source.StartsWith(start, StringComparison.Ordinal)));

    /// <summary>A sprite cut from a picture lies with the picture; a clip "run_clone@hero" in the archive "run".</summary>
    private static string OwnName(PackedAsset asset)
    {
        string name = Bare(asset.Type == typeof(Sprite) && asset.Uses.Count > 0 ? asset.Uses[0].Path : asset.Path);
        return asset.Type == typeof(AnimationClip) && name.LastIndexOf(ClipMark, StringComparison.Ordinal) is > 0 and var mark ? name[..mark] : name;
    }

    /// <summary>Path and bytes of each archive, the sprite table's and the manifest's last.</summary>
    public IEnumerable<(string Path, byte[] Bytes)> Build()
    {
        ContentValue[] sprites = [.. places.Where(place => place.Key.Type == typeof(Sprite) && place.Value.Name != Bare(place.Key.Path))
            .Select(place => Record(("SpriteName", new(Bare(place.Key.Path))), ("BundleName", new(place.Value.Name))))];
        PackedAsset table = new("SpriteData", typeof(DataAsset), "", PackedAsset.Payload([("SpriteDataList", new(sprites))], _ => { }), []);

        List<ContentValue> bundles = [];
        var byPath = places.Keys.ToLookup(asset => asset.Path);
        foreach (Archive archive in archives.Values.OrderBy(archive => archive.Name, StringComparer.Ordinal))
        {
            byte[] bytes = Write([.. archive.Assets.Select(asset => asset.Entry)]);
            var needed = archive.Assets.SelectMany(asset => asset.Uses).SelectMany(use => byPath[use.Path].Where(use.Fits)).Select(asset => places[asset].Name);
            bundles.Add(Describe(archive.Name, archive.Assets.Select(asset => Bare(asset.Path)), needed.Where(name => name != archive.Name), bytes, archive.IsScene));
            yield return ($"{Folder}/{archive.Name}{(archive.IsScene ? ".stage" : "")}.bundle", bytes);
        }
        byte[] spriteTable = Write([(new PackEntry("SpriteData", "SpriteDataAssetObject", []), table.Bytes)]);
        bundles.Add(Describe("spritedata", ["spritedata"], [], spriteTable, false));
        yield return ($"{Folder}/spritedata.bundle", spriteTable);
        yield return ("vq_manifest.bundle", Write([(new PackEntry("VQ_Manifest", "VQ.AB.VQ_Manifest_AB", []), PackedAsset.Payload([("bundles", new(bundles.ToArray()))], _ => { }))]));
    }

    private byte[] Write(List<(PackEntry, byte[])> assets)
    {
        using MemoryStream archive = new();
        PackFile.Write(archive, assets, key);
        return archive.ToArray();
    }

    private ContentValue Describe(string name, IEnumerable<string> assets, IEnumerable<string> needs, byte[] bytes, bool isScene) => Record(
        ("bundleName", new(name)), ("assets", Texts(assets)), ("size", new((long)bytes.Length)), ("dependencies", Texts(needs)),
        ("bundleType", new(groups.Exists(group => group.Name == name && group.IsPermanent) ? "Contains, Permanent" : "None")),
        ("hash", new(Convert.ToHexStringLower(MD5.HashData(bytes)))), ("isScene", new(isScene)));

    private static ContentValue Record(params (string, ContentValue)[] fields) { ContentRecord record = [.. fields]; return new(record); }
    private static ContentValue Texts(IEnumerable<string> texts) => new(texts.Distinct().Select(text => new ContentValue(text)).ToArray());
}
