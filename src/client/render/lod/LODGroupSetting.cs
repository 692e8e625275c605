/// <summary>
/// Settings of the tool that sets up LOD groups. They travel with the game's data; the client does not read them.
/// </summary>
public class LODGroupSetting : DataAsset
{
    public float m_OneLODCullPercentage = 0.5f;
    public string m_FarSuffix = "_far";
    public string m_NearSuffix = "_near";
    public float m_TwoLODs1Percentage = 0.3f;
    public float m_TwoLODsCullPercentage = 0.5f;
    public string m_LOD0Suffix = "_lod0";
    public string m_LOD1Suffix = "_lod1";
    public string m_LOD2Suffix = "_lod2";
    public float m_ThreeLODs1Percentage = 0.6f;
    public float m_ThreeLODs2Percentage = 0.5f;
    public float m_ThreeLODsCullPercentage = 0.4f;
}
