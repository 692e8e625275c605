/*
 * Lets scripts read and write the layout of a user interface rectangle as separate floats.
 * Overloads for a scene object find its rectangle with RectOf and pass the call on to the overload
 * for a RectNode, which holds the null check and touches the property. Single-number setters
 * repeat their number in the full setter. The last methods differ: they are plain static methods
 * that take a RectNode, use it without a null check, and read the resulting size while writing the
 * size delta.
 */
namespace VQ.Lua;

// Rectangles in plain numbers. An object without one counts as missing: it reads as zeros, and setting does nothing.
public static partial class VQ_LuaShortcut
{
    /// <summary>
    /// A missing rectangle passes the default vector to Split, so both out values are still
    /// assigned.
    /// </summary>
    public static void anchorMinLuaGet(this RectNode? r, out float x, out float y) =>
        Split(r != null ? r.AnchorMin : default, out x, out y);

    /// <summary>
    /// A value of 0.5 becomes (0.5, 0.5). Only the minimum corner changes, so placing both anchors
    /// on one point also takes a call to anchorMaxLuaSet.
    /// </summary>
    public static void anchorMinLuaSet(this RectNode? r, float v) => r.anchorMinLuaSet(v, v);

    public static void anchorMinLuaSet(this RectNode? r, float x, float y)
    {
        if (r != null)
            r.AnchorMin = new(x, y);
    }

    /// <summary>
    /// RectOf gives null for an object without a rectangle, and the extension method accepts that
    /// null, so no check is needed here.
    /// </summary>
    public static void anchorMinLuaGet(this SceneObject? o, out float x, out float y) =>
        RectOf(o).anchorMinLuaGet(out x, out y);

    public static void anchorMinLuaSet(this SceneObject? o, float v) => RectOf(o).anchorMinLuaSet(v);

    public static void anchorMinLuaSet(this SceneObject? o, float x, float y) => RectOf(o).anchorMinLuaSet(x, y);

    public static void anchorMaxLuaGet(this RectNode? r, out float x, out float y) =>
        Split(r != null ? r.AnchorMax : default, out x, out y);

    public static void anchorMaxLuaSet(this RectNode? r, float v) => r.anchorMaxLuaSet(v, v);

    /// <summary>
    /// The two anchors are written independently and nothing here compares them, so keeping the
    /// minimum at or below the maximum is up to the caller.
    /// </summary>
    public static void anchorMaxLuaSet(this RectNode? r, float x, float y)
    {
        if (r != null)
            r.AnchorMax = new(x, y);
    }

    public static void anchorMaxLuaGet(this SceneObject? o, out float x, out float y) =>
        RectOf(o).anchorMaxLuaGet(out x, out y);

    public static void anchorMaxLuaSet(this SceneObject? o, float v) => RectOf(o).anchorMaxLuaSet(v);

    public static void anchorMaxLuaSet(this SceneObject? o, float x, float y) => RectOf(o).anchorMaxLuaSet(x, y);

    /// <summary>
    /// Covers x and y only. Use the 3D variant where the depth matters too.
    /// </summary>
    public static void anchoredPositionLuaGet(this RectNode? r, out float x, out float y) =>
        Split(r != null ? r.AnchoredPosition : default, out x, out y);

    public static void anchoredPositionLuaSet(this RectNode? r, float v) => r.anchoredPositionLuaSet(v, v);

    public static void anchoredPositionLuaSet(this RectNode? r, float x, float y)
    {
        if (r != null)
            r.AnchoredPosition = new(x, y);
    }

    public static void anchoredPositionLuaGet(this SceneObject? o, out float x, out float y) =>
        RectOf(o).anchoredPositionLuaGet(out x, out y);

    public static void anchoredPositionLuaSet(this SceneObject? o, float v) => RectOf(o).anchoredPositionLuaSet(v);

    public static void anchoredPositionLuaSet(this SceneObject? o, float x, float y) =>
        RectOf(o).anchoredPositionLuaSet(x, y);

    public static void anchoredPosition3DLuaGet(this RectNode? r, out float x, out float y, out float z) =>
        Split(r != null ? r.AnchoredPosition3D : default, out x, out y, out z);

    /// <summary>
    /// One number also sets the depth here: 10 becomes (10, 10, 10), while
    /// anchoredPositionLuaSet(10) writes only (10, 10).
    /// </summary>
    public static void anchoredPosition3DLuaSet(this RectNode? r, float v) => r.anchoredPosition3DLuaSet(v, v, v);

    public static void anchoredPosition3DLuaSet(this RectNode? r, float x, float y, float z)
    {
        if (r != null)
            r.AnchoredPosition3D = new(x, y, z);
    }

    public static void anchoredPosition3DLuaGet(this SceneObject? o, out float x, out float y, out float z) =>
        RectOf(o).anchoredPosition3DLuaGet(out x, out y, out z);

    public static void anchoredPosition3DLuaSet(this SceneObject? o, float v) => RectOf(o).anchoredPosition3DLuaSet(v);

    public static void anchoredPosition3DLuaSet(this SceneObject? o, float x, float y, float z) =>
        RectOf(o).anchoredPosition3DLuaSet(x, y, z);

    /// <summary>
    /// The size delta is not the size itself. GetSize reads the size that the rectangle ends up
    /// with.
    /// </summary>
    public static void sizeDeltaLuaGet(this RectNode? r, out float x, out float y) =>
        Split(r != null ? r.SizeDelta : default, out x, out y);

    public static void sizeDeltaLuaSet(this RectNode? r, float v) => r.sizeDeltaLuaSet(v, v);

    /// <summary>
    /// Both components are replaced. SetWidth and SetHeight change one and keep the other.
    /// </summary>
    public static void sizeDeltaLuaSet(this RectNode? r, float x, float y)
    {
        if (r != null)
            r.SizeDelta = new(x, y);
    }

    public static void sizeDeltaLuaGet(this SceneObject? o, out float x, out float y) =>
        RectOf(o).sizeDeltaLuaGet(out x, out y);

    public static void sizeDeltaLuaSet(this SceneObject? o, float v) => RectOf(o).sizeDeltaLuaSet(v);

    public static void sizeDeltaLuaSet(this SceneObject? o, float x, float y) => RectOf(o).sizeDeltaLuaSet(x, y);

    public static void pivotLuaGet(this RectNode? r, out float x, out float y) =>
        Split(r != null ? r.Pivot : default, out x, out y);

    /// <summary>
    /// A value of 0.5 becomes (0.5, 0.5), the centred pivot that ResetZero also sets.
    /// </summary>
    public static void pivotLuaSet(this RectNode? r, float v) => r.pivotLuaSet(v, v);

    public static void pivotLuaSet(this RectNode? r, float x, float y)
    {
        if (r != null)
            r.Pivot = new(x, y);
    }

    public static void pivotLuaGet(this SceneObject? o, out float x, out float y) =>
        RectOf(o).pivotLuaGet(out x, out y);

    public static void pivotLuaSet(this SceneObject? o, float v) => RectOf(o).pivotLuaSet(v);

    public static void pivotLuaSet(this SceneObject? o, float x, float y) => RectOf(o).pivotLuaSet(x, y);

    /// <summary>
    /// The offsets follow the same pattern as the anchors: a pair for the minimum corner and one
    /// for the maximum, each set by its own call.
    /// </summary>
    public static void offsetMinLuaGet(this RectNode? r, out float x, out float y) =>
        Split(r != null ? r.OffsetMin : default, out x, out y);

    public static void offsetMinLuaSet(this RectNode? r, float v) => r.offsetMinLuaSet(v, v);

    public static void offsetMinLuaSet(this RectNode? r, float x, float y)
    {
        if (r != null)
            r.OffsetMin = new(x, y);
    }

    public static void offsetMinLuaGet(this SceneObject? o, out float x, out float y) =>
        RectOf(o).offsetMinLuaGet(out x, out y);

    public static void offsetMinLuaSet(this SceneObject? o, float v) => RectOf(o).offsetMinLuaSet(v);

    public static void offsetMinLuaSet(this SceneObject? o, float x, float y) => RectOf(o).offsetMinLuaSet(x, y);

    public static void offsetMaxLuaGet(this RectNode? r, out float x, out float y) =>
        Split(r != null ? r.OffsetMax : default, out x, out y);

    /// <summary>
    /// Repeats the number with its sign unchanged: -10 becomes (-10, -10). For a margin that
    /// differs by axis, use the overload with two numbers.
    /// </summary>
    public static void offsetMaxLuaSet(this RectNode? r, float v) => r.offsetMaxLuaSet(v, v);

    public static void offsetMaxLuaSet(this RectNode? r, float x, float y)
    {
        if (r != null)
            r.OffsetMax = new(x, y);
    }

    public static void offsetMaxLuaGet(this SceneObject? o, out float x, out float y) =>
        RectOf(o).offsetMaxLuaGet(out x, out y);

    public static void offsetMaxLuaSet(this SceneObject? o, float v) => RectOf(o).offsetMaxLuaSet(v);

    public static void offsetMaxLuaSet(this SceneObject? o, float x, float y) => RectOf(o).offsetMaxLuaSet(x, y);

    /// <summary>
    /// Reads the current y and writes it back, because the position is assigned as a whole: at (10,
    /// 20), an x of 5 gives (5, 20). Only rectangles are accepted, with no overload for scene
    /// objects.
    /// </summary>
    public static void anchoredPositionXLuaSet(this RectNode? r, float x)
    {
        if (r != null)
            r.AnchoredPosition = new(x, r.AnchoredPosition.Y);
    }

    /// <summary>
    /// The mirror case, which keeps x: at (10, 20), a y of 5 gives (10, 5).
    /// </summary>
    public static void anchoredPositionYLuaSet(this RectNode? r, float y)
    {
        if (r != null)
            r.AnchoredPosition = new(r.AnchoredPosition.X, y);
    }

    // These are not extension methods: script calls with these names must reach RectTransformExtend, which sets the
    // size rather than the size delta.
    public static float GetWidth(RectNode r) => r.Rect.Width;

    /// <summary>
    /// Reads the laid-out rectangle, not the size delta. Unlike the getters above, it throws on
    /// null and does not return 0.
    /// </summary>
    public static float GetHeight(RectNode r) => r.Rect.Height;

    public static Vector2 GetSize(RectNode r) => r.Rect.Size;

    /// <summary>
    /// Replaces the x of the size delta and keeps its y. GetWidth reads a different quantity, so it
    /// need not return the number passed here.
    /// </summary>
    public static void SetWidth(RectNode r, float width) => r.SizeDelta = new(width, r.SizeDelta.Y);

    /// <summary>
    /// Keeps the x of the size delta, so SetWidth and SetHeight can be called in either order with
    /// the same result.
    /// </summary>
    public static void SetHeight(RectNode r, float height) => r.SizeDelta = new(r.SizeDelta.X, height);
}
