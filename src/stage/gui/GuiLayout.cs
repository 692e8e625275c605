/*
 * Computes a rectangle for each control and passes it to Gui, which draws it and handles input. A
 * stack of areas tracks the open rows and columns, and each control advances the position in the
 * innermost one. GuiPass calls Begin before the hooks run, which leaves one root column; closing a
 * nested area places its total size in its parent as if it were a single control.
 */
namespace Stage;

/// <summary>
/// Immediate-mode controls with automatic layout: in a column, or in explicit rows. A size of 0 fits the text.
/// </summary>
public static class GuiLayout
{
    private const float Space = 4f;
    private static readonly GuiStyle Plain = new();

    [PerProcess]
    private static readonly Stack<Area> Open = new();

    private sealed class Area(Vector2 corner, bool isRow)
    {
        public readonly bool IsRow = isRow;
        public readonly Vector2 Corner = corner;
        public Vector2 Next = corner;
        public Vector2 Size;
    }

    internal static void Begin()
    {
        // Discards areas left open in the previous pass.
        Open.Clear();
        Open.Push(new(new(Space, Space), false));
    }

    /// <summary>
    /// The new area starts at the parent's next position, but the parent advances only when the
    /// area is closed and its size is known.
    /// </summary>
    public static void BeginHorizontal() => Open.Push(new(Open.Peek().Next, true));

    public static void BeginVertical() => Open.Push(new(Open.Peek().Next, false));

    public static void EndHorizontal() => End();

    public static void EndVertical() => End();

    private static void End()
    {
        // The last area is the root column, which must stay open for the controls that follow.
        if (Open.Count < 2)
            throw new InvalidOperationException("No row or column is open.");
        Vector2 size = Open.Pop().Size;
        Place(size.X, size.Y);
    }

    private static Rect Place(float width, float height)
    {
        Area area = Open.Peek();
        Rect place = new(area.Next.X, area.Next.Y, width, height);
        // Spacing is added to the next position but not to the size. Two controls of height 20 in
        // a column sit at 0 and 24, and the column is 44 high.
        area.Next += area.IsRow ? new Vector2(width + Space, 0f) : new(0f, height + Space);
        area.Size = Vector2.Max(area.Size, place.Max - area.Corner);
        return place;
    }

    private static Rect Place(string text, GuiStyle style, float width, float height, float border)
    {
        // Text is measured only if a dimension is left to fit. The border counts twice in width
        // but once in height, so text of 50 by 16 with a border of 10 takes 70 by 26.
        Vector2 size =
            width > 0f && height > 0f ? default : Gui.Pass.Measure(text, style) + new Vector2(border * 2f, border);
        return Place(width > 0f ? width : size.X, height > 0f ? height : size.Y);
    }

    public static void Label(string text, float width = 0f, float height = 0f, GuiStyle? style = null) =>
        Gui.Label(Place(text, style ?? Plain, width, height, 0f), text, style);

    public static bool Button(string text, float width = 0f, float height = 0f, GuiStyle? style = null) =>
        Gui.Button(Place(text, style ?? Plain, width, height, 10f), text, style);

    public static bool Toggle(bool value, string text, float width = 0f, float height = 0f) =>
        Gui.Toggle(Place(text, Plain, width, height, 14f), value, text);

    public static float HorizontalSlider(
        float value,
        float left,
        float right,
        float width = 200f,
        float height = 20f
    ) => Gui.HorizontalSlider(Place(width, height), value, left, right);

    /// <summary>
    /// The gap is an empty item, so the usual spacing is added to it: 10 pixels move the next
    /// control by 14.
    /// </summary>
    public static void Gap(float pixels) => Place(Open.Peek().IsRow ? pixels : 0f, Open.Peek().IsRow ? 0f : pixels);
}
