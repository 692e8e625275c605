/// <summary>Maps each sprite to its archive. If a sprite is listed twice, the first entry wins.</summary>
public class SpriteDataAssetObject : AssetObject
{
    public List<SpriteData> SpriteDataList = [];

    [NotAuthored]
    public Dictionary<string, string> SpriteDataDictionary = [];

    /// <summary>Returns the sprite's archive. An unlisted sprite is in the archive of its own name.</summary>
    internal string AtlasOf(string sprite) => SpriteDataDictionary.GetValueOrDefault(sprite, sprite);

    public override void OnLoad()
    {
        Clear(SpriteDataDictionary);
        foreach (SpriteData sprite in SpriteDataList)
            SpriteDataDictionary.TryAdd(sprite.SpriteName, sprite.BundleName);
    }

    public override void OnSave()
    {
        Clear(SpriteDataList);
        foreach (var (sprite, bundle) in SpriteDataDictionary)
            SpriteDataList.Add(new() { SpriteName = sprite, BundleName = bundle });
        Clear(SpriteDataDictionary);
    }

    public override void OnRelease()
    {
        Clear(SpriteDataList);
        Clear(SpriteDataDictionary);
    }
}

/// <summary>One sprite and the archive of its atlas.</summary>
public struct SpriteData
{
    public string SpriteName;
    public string BundleName;
}
