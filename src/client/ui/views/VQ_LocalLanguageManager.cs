using System.Text.Json;

namespace VQ.Manager;

/// <summary>
/// Loads the texts that are needed before the scripts run. There is one small file per language, chosen by the device
/// language with the region's default as a fallback.
/// </summary>
public class VQ_LocalLanguageManager : VQ_Singleton<VQ_LocalLanguageManager>
{
    private const string Folder = "LanguageJson";

    /// <summary>Languages as the phone names them, and the codes that scripts know them by.</summary>
    public readonly Dictionary<string, string> LanguaageMap = new()
    {
        ["English"] = "EN",
        ["Japanese"] = "JP",
        ["Korean"] = "KR",
        ["ChineseSimplified"] = "SC",
        ["ChineseTraditional"] = "TC",
        ["Vietnamese"] = "VI",
        ["Thai"] = "TH",
        ["Indonesian"] = "ID",
        ["Portuguese"] = "PT",
    };

    /// <summary>The loaded texts, or null until loading has finished.</summary>
    public DownloadLanguageJsonDataItem? m_JsonData { get; private set; }
    public bool m_LoadJsonSucceed { get; private set; }

    /// <summary>Loads the texts. The callback runs once in a later frame, whether or not a file was found.</summary>
    public void LoadLocalLanguageJson(Action? OnSucceed)
    {
        string language = Application.SystemLanguage.ToString();
        LoadJosnTextAndStartUpdate(Folder, language == "Chinese" ? "ChineseSimplified" : language, OnSucceed);
    }

    /// <summary>If the downloaded file is damaged, the packaged one serves.</summary>
    public void LoadJosnTextAndStartUpdate(string perfix, string languageName, Action? OnSucceed)
    {
        VQ_BinaryConfig files = VQ_BinaryConfig.GetInstance();
        files.LoadText(perfix, FileOf(languageName), text => Use(text, UsePackaged), Fail);

        void UsePackaged(string error)
        {
            if (VQ_BinaryConfig.ReportDamaged(perfix, FileOf(languageName)))
                files.LoadPackagedText(perfix, FileOf(languageName), text => Use(text, Fail), Fail);
            else
                Fail(error);
        }

        void Use(string text, Action<string> damaged)
        {
            try
            {
                m_JsonData = JsonFields.Read<DownloadLanguageJsonDataItem>(text);
            }
            catch (JsonException error)
            {
                damaged(error.Message);
                return;
            }
            DebugLog.Info("LoadLanguageJson Succeed");
            Remember(languageName);
            End(OnSucceed);
        }

        void Fail(string error) => UseDefault(perfix, languageName, error, OnSucceed);
    }

    private static string FileOf(string languageName) => languageName + ".json";

    /// <summary>The scripts begin in this language, unless the player has chosen one.</summary>
    private void Remember(string languageName)
    {
        if (!LanguaageMap.TryGetValue(languageName, out string? code))
        {
            DebugLog.Error("代码翻译字典内没有找到对应的翻译文件信息，看到此报错联系相关程序");
            return;
        }
        if (StoredSettings.GetString("CustomLanguage").Length == 0)
        {
            DebugLog.Info($"{languageName} ====> {code}");
            StoredSettings.SetString("CustomLanguage", code);
        }
        StoredSettings.SetString(AppConst.GetI18nLocalSaveLanguageKey(), languageName);
    }

    private void UseDefault(string perfix, string tried, string error, Action? OnSucceed)
    {
        string region = VQ_LocalLanguage.GetInstance().GetRegionDefaultLanguageJsonName(VQ_LuaDefine.GetREGION_ID());
        if (!FileOf(tried).Contains(region))
        {
            LoadJosnTextAndStartUpdate(perfix, region, OnSucceed);
            return;
        }
        m_JsonData = new();
        DebugLog.Error(error);
        DebugLog.Error($"未找到地区包默认翻译json文件{region}，找策划");
        End(OnSucceed);
    }

    private void End(Action? OnSucceed)
    {
        m_LoadJsonSucceed = true;
        if (OnSucceed is null)
            return;
        DebugLog.Info("OnSucceed");
        OnSucceed();
    }
}
