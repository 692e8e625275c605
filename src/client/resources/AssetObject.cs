using VQ.Manager;

/// <summary>Base of all tables that are authored as data and turned into look-ups when loaded.</summary>
public abstract class AssetObject : DataAsset
{
    /// <summary>Moves the look-ups back into the stored fields.</summary>
    public abstract void OnSave();
    /// <summary>Builds the look-ups. May run again on a loaded asset.</summary>
    public abstract void OnLoad();
    public abstract void OnRelease();

    protected static void Clear<T>(List<T>? list) => list?.Clear();
    protected static void Clear<K, V>(Dictionary<K, V>? dictionary) where K : notnull => dictionary?.Clear();
}

/// <summary>Loads one data asset by name and prepares it; without one it stays empty.</summary>
public class AssetObjectLoader
{
    public string AssetName;
    public AssetObject? AssetObject;

    public AssetObjectLoader(string assetName)
    {
        AssetName = assetName;
        AssetObject = VQ_ResourceManager.LoadAsset<AssetObject>(assetName, assetName);
        if (AssetObject != null) AssetObject.OnLoad();
    }

    public AssetObject? GetData() => AssetObject;
}

/// <summary>One sprite and the archive of its atlas.</summary>
public struct SpriteData
{
    public string SpriteName;
    public string BundleName;
}

/// <summary>Tells in which archive each sprite lies. Of two entries for a sprite the first counts.</summary>
public class SpriteDataAssetObject : AssetObject
{
    public List<SpriteData> SpriteDataList = [];
    [NotAuthored] public Dictionary<string, string> SpriteDataDictionary = [];

    public override void OnLoad()
    {
        Clear(SpriteDataDictionary);
        foreach (SpriteData sprite in SpriteDataList) SpriteDataDictionary.TryAdd(sprite.SpriteName, sprite.BundleName);
    }

    public override void OnSave()
    {
        Clear(SpriteDataList);
        foreach (var (sprite, bundle) in SpriteDataDictionary) SpriteDataList.Add(new() { SpriteName = sprite, BundleName = bundle });
        Clear(SpriteDataDictionary);
    }

    public override void OnRelease()
    {
        Clear(SpriteDataList);
        Clear(SpriteDataDictionary);
    }
}
