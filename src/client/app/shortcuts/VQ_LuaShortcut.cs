using Stage.Graphics;
using Stage.UI;
using VQ.Manager;

namespace VQ.Lua;

/// <summary>Goes with the members of <see cref="VQ_LuaShortcut"/>; nothing reads it.</summary>
public sealed class LuaShortcutAttribute : Attribute;

/// <summary>
/// What scripts call on scene objects and UI elements in place of plain members. Values travel as plain numbers, so no
/// vector is made on the way, and a missing or destroyed target is no error: it reads as a default and ignores what is
/// set, unless a member says otherwise.
/// </summary>
public static partial class VQ_LuaShortcut
{
    private static SceneNode? NodeOf(SceneObject? o) => o != null ? o.Node : null;

    private static RectNode? RectOf(SceneObject? o) => NodeOf(o) as RectNode;

    private static SceneObject? OwnerOf(Component? c) => c != null ? c.Owner : null;

    private static T Needed<T>(T? target)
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

    /// <summary>The name of the sprite that is shown; empty when none is.</summary>
    public static string overrideSpriteLuaGet(this Image? image) =>
        image != null && image.OverrideSprite is var shown && shown != null ? shown.Name : "";

    public static void overrideSpriteLuaSet(Image? image, string spriteName)
    {
        if (image != null && VQ_ResourceManager.LoadAsset<Sprite>(spriteName) is var sprite && sprite != null)
            image.OverrideSprite = sprite;
    }

    /// <summary>"RRGGBB".</summary>
    public static string colorLuaGet(this Text? text) => text != null ? text.Color.ToHtml()[..6] : "";

    /// <summary>No colour: white. One that cannot be read changes nothing.</summary>
    public static void colorLuaSet(this Text? text, string? htmlColor)
    {
        if (text == null)
            return;
        if (string.IsNullOrEmpty(htmlColor))
            text.Color = Color.White;
        else if (Color.TryParseHtml(htmlColor, out Color color))
            text.Color = color;
    }

    /// <summary>The object's component, added when there is none.</summary>
    public static T TryGetComponent<T>(SceneObject obj)
        where T : Component => obj.GetComponent<T>() is var found && found != null ? found : obj.AddComponent<T>();
}
