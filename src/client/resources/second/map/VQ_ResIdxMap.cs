namespace VQ.Resource;

/// <summary>The archive of each asset, by the asset's exact name. The first registration of a name stays.</summary>
public class VQ_ResIdxMap
{
    private readonly Dictionary<string, string> m_IntIdxDic = [];

    public void RegisterResIdx(string assetName, string bundleName) => m_IntIdxDic.TryAdd(assetName, bundleName);

    /// <summary>Returns "" for an unknown asset.</summary>
    public string GetBundleName(string assetName) => m_IntIdxDic.GetValueOrDefault(assetName, "");

    public void ClearResIdx() => m_IntIdxDic.Clear();
}
