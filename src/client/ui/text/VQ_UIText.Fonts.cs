using VQ.Manager;

namespace VQ.UI;

public partial class VQ_UIText
{
    /// <summary>
    /// Fonts that templates were made with, in pairs: the first of each gives way to the bold font, the second to the
    /// regular one.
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

    /// <summary>Kept for whoever asks; texts keep their size.</summary>
    public static void SetDefaultRelativeFontSize(int a, int b) =>
        (S_DefaultRelativeFontSizeA, S_DefaultRelativeFontSizeB) = (a, b);

    /// <summary>True when the text had the source font, also if the other one does not load.</summary>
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

    /// <summary>A new text takes the font that is shown in place of its template's.</summary>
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
