using VQ.Manager;

namespace VQ.UI;

public partial class VQ_UIText
{
    /// <summary>
    /// Pairs of fonts used by templates. The first of each is replaced by the bold font, and the second by the regular
    /// font.
    /// </summary>
    private static readonly (string ToBold, string ToRegular)[] TemplateFonts =
    [
        ("yoon_OTE_YoonGothicPro755", "yoon_OTE_YoonGothicPro775"),
        ("ElanEF_Book", "ElanEF_Medium"),
        ("FZLanTYFW", "FZYDZHFW"),
        ("KoHo_Regular", "KoHo_Bold"),
        ("ElanEF_Book", "ElanEF_Medium"),
    ];

    [PerHost]
    public static string S_PrefabFontA { get; private set; } = "";

    [PerHost]
    public static string S_PrefabFontB { get; private set; } = "";

    [PerHost]
    public static string S_DefaultFontA { get; private set; } = "";

    [PerHost]
    public static string S_DefaultFontB { get; private set; } = "";

    [PerHost]
    public static int S_DefaultRelativeFontSizeA { get; private set; }

    [PerHost]
    public static int S_DefaultRelativeFontSizeB { get; private set; }

    /// <summary>The fonts, regular and bold, that templates were made with.</summary>
    public static void SetPrefabFont(string prefabFontA, string prefabFontB) =>
        (S_PrefabFontA, S_PrefabFontB) = (prefabFontA, prefabFontB);

    /// <summary>The fonts to show in their place.</summary>
    public static void SetDefaultFont(string defaultFontA, string defaultFontB) =>
        (S_DefaultFontA, S_DefaultFontB) = (defaultFontA, defaultFontB);

    /// <summary>Stores the values for scripts to read. Font sizes are not changed.</summary>
    public static void SetDefaultRelativeFontSize(int a, int b) =>
        (S_DefaultRelativeFontSizeA, S_DefaultRelativeFontSizeB) = (a, b);

    /// <summary>
    /// Replaces the font. Returns true if the text used the source font, even if the new font fails to load.
    /// </summary>
    public bool OnChangeFont(string SrcFontA, string DestFontA)
    {
        if (string.IsNullOrEmpty(SrcFontA) || string.IsNullOrEmpty(DestFontA) || Font == null || Font.Name != SrcFontA)
            return false;
        Font? next = VQ_ResourceManager.LoadAsset<Font>(DestFontA);
        if (next == null)
            return true;
        VQ_ResourceManager.GetInstance().UnloadAsset(SrcFontA);
        Font = next;
        return true;
    }

    /// <summary>Replaces the template's font with the current default font when a text is created.</summary>
    private void TakeDefaultFont()
    {
        if (string.IsNullOrEmpty(S_DefaultFontA) || string.IsNullOrEmpty(S_DefaultFontB))
            return;
        if (!TryReplace(S_PrefabFontA, S_DefaultFontA))
            TryReplace(S_PrefabFontB, S_DefaultFontB);
        ForceRefreshFont();
    }

    public void ForceRefreshFont()
    {
        foreach (var (toBold, toRegular) in TemplateFonts)
            if (!TryReplace(toBold, S_DefaultFontB))
                TryReplace(toRegular, S_DefaultFontA);
    }

    private bool TryReplace(string from, string to) => from != to && OnChangeFont(from, to);

    public void ModificationFontSize() { }
}
