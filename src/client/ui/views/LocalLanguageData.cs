namespace VQ.Manager;

/// <summary>Names the language file of each region.</summary>
public class LocalLanguageData : AssetObject
{
    public string DEFAULTLANGUAGE_JSONNAME_SC = "";
    public string DEFAULTLANGUAGE_JSONNAME_KR = "";
    public string DEFAULTLANGUAGE_JSONNAME_INT = "";
    public string DEFAULTLANGUAGE_JSONNAME_VI = "";

    /// <param name="regionId">Not used: a build knows its region.</param>
    public string GetRegionDefaultLanguageJsonName(int regionId)
    {
        string name = NameFor(VQ_LuaDefine.GetREGION_ID());
        if (name.Length == 0)
            DebugLog.Error("此地区包默认语言配置文件配置为空字符，找策划");
        return name;
    }

    private string NameFor(int region)
    {
        switch (region)
        {
            case 1:
                return DEFAULTLANGUAGE_JSONNAME_SC;
            case 2:
                return DEFAULTLANGUAGE_JSONNAME_KR;
            case 3:
                return DEFAULTLANGUAGE_JSONNAME_VI;
            case 4:
                return DEFAULTLANGUAGE_JSONNAME_INT;
            default:
                DebugLog.Error("没有设置地区宏，或此地区包没有配置默认语言库，找策划确认下");
                return DEFAULTLANGUAGE_JSONNAME_SC;
        }
    }

    public override void OnSave() { }

    public override void OnLoad() { }

    public override void OnRelease() { }
}
