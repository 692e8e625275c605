namespace VQ.Manager;

/// <summary>Looks up the default language of the region in the packaged data.</summary>
public class VQ_LocalLanguage : VQ_Singleton<VQ_LocalLanguage>
{
    public const string AssetName = "LocalLanguageData";

    private LocalLanguageData? data;

    public string GetRegionDefaultLanguageJsonName(int regionId)
    {
        if (data == null)
            data = PackagedResources.Load<LocalLanguageData>(AssetName);
        return data == null ? "" : data.GetRegionDefaultLanguageJsonName(regionId);
    }

    public void UnLoadAsset()
    {
        if (data != null)
            VQ_ResourceManager.GetInstance().UnloadAsset(AssetName);
    }

    public override void Destory()
    {
        data = null;
        base.Destory();
    }
}
