using VQ.Manager;
using VQ.UI;

namespace VQ.Lua;

public static partial class VQ_LuaShortcut
{
    /// <summary>The name "null" means no sprite; it is rejected and false is returned.</summary>
    public static bool ChangeStateSprite(this VQ_UIImage? image, int index, string spriteName)
    {
        if (image == null || spriteName == "null")
            return false;
        Sprite? sprite = VQ_ResourceManager.LoadAsset<Sprite>(spriteName);
        return sprite != null && image.ChangeStateSprite(index, sprite);
    }

    /// <summary>Returns false and makes the image transparent if the text is not a valid colour.</summary>
    public static bool SetHtmlColor(this VQ_UIImage? image, string htmlColor)
    {
        if (image == null)
            return false;
        bool isColor = Color.TryParseHtml(htmlColor, out Color color);
        image.Color = isColor ? color : Color.Clear;
        return isColor;
    }
}
