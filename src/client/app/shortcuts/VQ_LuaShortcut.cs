using Stage.Graphics;
using Stage.UI;
using VQ.Manager;

namespace VQ.Lua;

/// <summary>Marks the members of <see cref="VQ_LuaShortcut"/>. No code reads it.</summary>
public sealed class LuaShortcutAttribute : Attribute;

/// <summary>
/// Extension methods that scripts call on scene objects and UI elements instead of their plain members. Values are
/// passed as plain numbers, so no vector is allocated. A missing or destroyed target reads as a default value and
/// ignores writes, unless a member says otherwise.
/// </summary>
public static partial class VQ_LuaShortcut
{
    private static SceneNode? NodeOf(SceneObject? o) => o != null ? o.Node : null;

    private static RectNode? RectOf(SceneObject? o) => NodeOf(o) as RectNode;

    private static SceneObject? OwnerOf(Component? c) => c != null ? c.Owner : null;

    private static T Require<T>(T? target)
        where T : StageObject =>
        target != null
            ? target
            : throw new ArgumentNullException(null, $"The {typeof(T).Name} is missing or was destroyed.");

    private static void Split(Vector2 v, out float x, out float y) => (x, y) = (v.X, v.Y);

    private static void Split(Vector3 v, out float x, out float y, out float z) => (x, y, z) = (v.X, v.Y, v.Z);

    private static void Split(Quaternion q, out float x, out float y, out float z, out float w) =>
        (x, y, z, w) = (q.X, q.Y, q.Z, q.W);

    public static bool IsNil(this StageObject? obj) => obj == null;

    public static void WorldToViewportPointLua(
        this Camera? camera,
        float sx,
        float sy,
        float sz,
        out float x,
        out float y,
        out float z
    ) => Split(camera != null ? camera.WorldToViewportPoint(new(sx, sy, sz)) : default, out x, out y, out z);

    /// <summary>Returns the name of the sprite that is shown, or an empty string.</summary>
    public static string overrideSpriteLuaGet(this Image? image) =>
        image != null && image.OverrideSprite is var shown && shown != null ? shown.Name : "";

    public static void overrideSpriteLuaSet(Image? image, string spriteName)
    {
        if (image != null && VQ_ResourceManager.LoadAsset<Sprite>(spriteName) is var sprite && sprite != null)
            image.OverrideSprite = sprite;
    }

    /// <summary>Returns the colour as "RRGGBB".</summary>
    public static string colorLuaGet(this Text? text) => text != null ? text.Color.ToHtml()[..6] : "";

    /// <summary>A missing colour means white. A colour that cannot be parsed changes nothing.</summary>
    public static void colorLuaSet(this Text? text, string? htmlColor)
    {
        if (text == null)
            return;
        if (string.IsNullOrEmpty(htmlColor))
            text.Color = Color.White;
        else if (Color.TryParseHtml(htmlColor, out Color color))
            text.Color = color;
    }

    /// <summary>Returns the object's component of this type, adding it if necessary.</summary>
    public static T TryGetComponent<T>(SceneObject obj)
        where T : Component => obj.GetComponent<T>() is var found && found != null ? found : obj.AddComponent<T>();
}
