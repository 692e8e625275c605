/// <summary>
/// Looks up texts by key or id through delegates that the game supplies. Until then, every key and id is unknown.
/// </summary>
public partial class VQ_LocalizationText : ScriptComponent
{
    public enum Language
    {
        CN,
        EN,
    }

    [PerHost]
    public static Language language = Language.CN;

    [PerHost]
    private static Func<string, bool>? dictHasElement;

    [PerHost]
    private static Func<string, int>? dictGetElement;

    [PerHost]
    private static Func<int, bool>? localizationHasElement;

    [PerHost]
    private static Func<int, Language, string>? localizationGetElement;

    public string languageKey = "";

    public static void InitLocalization(
        Func<string, bool> dHasElement,
        Func<string, int> dGetElement,
        Func<int, bool> lHasElement,
        Func<int, Language, string> lGetElement
    )
    {
        dictHasElement = dHasElement;
        dictGetElement = dGetElement;
        localizationHasElement = lHasElement;
        localizationGetElement = lGetElement;
    }

    /// <summary>Formats the text for a key. An unknown key is itself used as the format string.</summary>
    public static string Format(string languageKey, params object?[] args)
    {
        if (dictHasElement?.Invoke(languageKey) == true)
            return Format(dictGetElement!(languageKey), args);
        D.Log("Donesn't exist language key in hashmap: " + languageKey);
        return string.Format(languageKey, args);
    }

    public static string Format(int languageId, params object?[] args)
    {
        if (localizationHasElement?.Invoke(languageId) == true)
            return string.Format(localizationGetElement!(languageId, language), args);
        D.Log("Donesn't exist language id in hashmap: " + languageId);
        return "Label:" + languageId;
    }
}
