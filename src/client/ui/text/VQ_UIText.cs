using Stage.UI;
using VQ.Manager;

namespace VQ.UI;

/// <summary>Text of the game's own screens.</summary>
public partial class VQ_UIText : Text
{
    public static string S_PrefabFontA { get; private set; } = "";
    public static string S_PrefabFontB { get; private set; } = "";
    public static string S_DefaultFontA { get; private set; } = "";
    public static string S_DefaultFontB { get; private set; } = "";
    public static int S_DefaultRelativeFontSizeA { get; private set; }
    public static int S_DefaultRelativeFontSizeB { get; private set; }

    /// <summary>The fonts, regular and bold, that templates were made with.</summary>
    public static void SetPrefabFont(string prefabFontA, string prefabFontB) => (S_PrefabFontA, S_PrefabFontB) = (prefabFontA, prefabFontB);
    /// <summary>The fonts to show in their place.</summary>
    public static void SetDefaultFont(string defaultFontA, string defaultFontB) => (S_DefaultFontA, S_DefaultFontB) = (defaultFontA, defaultFontB);
    public static void SetDefaultRelativeFontSize(int a, int b) => (S_DefaultRelativeFontSizeA, S_DefaultRelativeFontSizeB) = (a, b);

    /// <summary>True when the text had the source font, also if the other one does not load.</summary>
    public bool OnChangeFont(string source, string destination)
    {
        if (string.IsNullOrEmpty(source) || string.IsNullOrEmpty(destination) || Font == null || Font.Name != source) return false;
        Font? font = VQ_ResourceManager.LoadAsset<Font>(destination);
        if (font == null) return true;
        VQ_ResourceManager.GetInstance().UnloadAsset(source);
        Font = font;
        return true;
    }

    /// <summary>Shows a localised text again, in the language that is set now.</summary>
    public void OnChangeText() { }
}
