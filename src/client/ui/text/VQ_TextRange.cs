using VQ.Manager;

/// <summary>Checks player text against the allowed characters in the data asset "TextRangeData".</summary>
public class VQ_TextRange : VQ_Singleton<VQ_TextRange>
{
    private const string AssetName = "TextRangeData";

    private TextRangeData? data;

    /// <summary>
    /// Returns whether the text has characters that are not allowed, and outputs it without them. Without the data
    /// asset, everything is allowed.
    /// </summary>
    public bool IsOutOfRange(string str, out string result)
    {
        if (data == null)
        {
            data = new AssetObjectLoader(AssetName).GetData() as TextRangeData;
            UnLoadAsset();
        }
        result = str;
        return data != null && data.IsOutOfRange(str, out result);
    }

    /// <summary>Releases the resource manager's reference to the asset. This object keeps its own.</summary>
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
