using VQ.Manager;

/// <summary>Loads one data asset by name and prepares it. The loader stays empty if the asset is missing.</summary>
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
