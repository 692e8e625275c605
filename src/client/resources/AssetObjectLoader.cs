using VQ.Manager;

/// <summary>Loads one data asset by name and prepares it; without one it stays empty.</summary>
public class AssetObjectLoader
{
    public string AssetName;
    public AssetObject? AssetObject;

    public AssetObjectLoader(string assetName)
    {
        AssetName = assetName;
        AssetObject = VQ_ResourceManager.LoadAsset<AssetObject>(assetName, assetName);
        if (AssetObject != null)
            AssetObject.OnLoad();
    }

    public AssetObject? GetData() => AssetObject;
}
