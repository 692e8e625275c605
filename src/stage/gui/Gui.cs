/*
 * Draws simple controls and reports their input in the same call, keeping no state of its own:
 * everything mutable lives in the current host's GuiPass. An interactive control first takes an
 * ID, then lets Press update the pressed control, and only then draws, so that its look matches
 * this frame's input. Values such as a toggle's state belong to the caller, who passes them in and
 * stores what is returned.
 */
namespace Stage;

/// <summary>
/// An immediate-mode GUI for test panels, called from <see cref="ScriptComponent.EachGuiPass"/>. Rectangles are in
/// pixels from the upper left corner.
/// </summary>
public static class Gui
{
    private static readonly Color32 Face = new(58, 64, 74, 225);
    private static readonly Color32 Pressed = new(32, 36, 43, 235);
    private static readonly Color32 Line = new(20, 22, 27, 225);
    private static readonly Color32 Handle = new(205, 212, 224, 255);
    private static readonly GuiStyle Plain = new();
    private static readonly GuiStyle ButtonText = new() { Alignment = TextAnchor.MiddleCenter };
    private const float HandleWidth = 14f;

    internal static GuiPass Pass => StageHost.Current.Gui;

    /// <summary>Tints everything that follows in this pass.</summary>
    public static Color Color
    {
        get => Pass.Tint;
        set => Pass.Tint = value;
    }

    /// <summary>Transforms the controls that follow in this pass.</summary>
    public static Matrix4x4 Matrix
    {
        get => Pass.Matrix;
        set => Pass.Matrix = value;
    }

    /// <summary>If false, the controls that follow are drawn but ignore input.</summary>
    public static bool Enabled
    {
        get => Pass.Enabled;
        set => Pass.Enabled = value;
    }

    /// <summary>
    /// Without a style, text is placed at the upper left in the default size and colour.
    /// </summary>
    public static void Label(Rect place, string text, GuiStyle? style = null) => Pass.Text(place, text, style ?? Plain);

    public static void Label(Rect place, string text, int fontSize, Color color) =>
        Label(place, text, new GuiStyle { FontSize = fontSize, TextColor = color });

    public static void Box(Rect place, string text = "")
    {
        Pass.Fill(place, Line);
        // The record is copied with another alignment, so the shared button style stays unchanged.
        // Empty text draws nothing.
        Pass.Text(place, text, ButtonText with { Alignment = TextAnchor.UpperCenter });
    }

    public static void DrawTexture(Rect place, Texture texture) => Pass.Fill(place, new(255, 255, 255, 255), texture);

    /// <summary>Draws a button. Returns true in the frame in which it is clicked.</summary>
    public static bool Button(Rect place, string text, GuiStyle? style = null)
    {
        // The ID is taken even if the GUI is disabled, so that disabling a control does not shift
        // the IDs of those after it.
        int id = Pass.NextControl();
        bool clicked = Pass.Press(id, place);
        Pass.NoteButton(text, place);
        // The button looks pressed only while the pointer is over it; dragging off shows the
        // normal face, and releasing there does not click.
        bool isDown = Pass.Hot == id && Pass.IsUnder(place);
        Pass.Fill(place, Line);
        // The inset of one pixel on each side leaves the line colour visible as a border.
        Pass.Fill(new(place.X + 1, place.Y + 1, place.Width - 2, place.Height - 2), isDown ? Pressed : Face);
        Pass.Text(place, text, style ?? ButtonText);
        return clicked;
    }

    /// <summary>
    /// Returns the new value, which the caller must pass in again next time. The whole rectangle
    /// reacts to clicks, not just the square.
    /// </summary>
    public static bool Toggle(Rect place, bool value, string text)
    {
        int id = Pass.NextControl();
        if (Pass.Press(id, place))
            value = !value;
        // The square is at most 18 pixels and centred vertically: in a place 30 high it starts 6
        // below the top, and its mark is 10 wide.
        float side = MathF.Min(place.Height, 18f);
        float top = place.Y + (place.Height - side) / 2f;
        Pass.Fill(new(place.X, top, side, side), Line);
        if (value)
            Pass.Fill(new(place.X + 4, top + 4, side - 8, side - 8), Handle);
        Pass.Text(
            new(place.X + side + 6, place.Y, place.Width - side - 6, place.Height),
            text,
            Plain with
            {
                Alignment = TextAnchor.MiddleLeft,
            }
        );
        return value;
    }

    public static float HorizontalSlider(Rect place, float value, float left, float right)
    {
        int id = Pass.NextControl();
        Pass.Press(id, place);
        // The handle's left edge can travel this far. The minimum of 1 prevents a division by zero
        // when the place is no wider than the handle.
        float room = MathF.Max(1f, place.Width - HandleWidth);
        // The value follows the pointer for as long as the slider is pressed, even outside its
        // rectangle. Half the handle width is subtracted to centre the handle on the pointer: with
        // a width of 214 the room is 200, and a pointer 107 from the left edge gives (107 - 7) /
        // 200 = 0.5.
        if (Pass.Hot == id)
            value = Maths.Lerp(left, right, (Pass.Pointer.X - place.X - HandleWidth / 2f) / room);
        float at = Maths.InverseLerp(left, right, value);
        float height = MathF.Min(place.Height, 20f);
        Pass.Fill(new(place.X, place.Y + height / 2f - 3f, place.Width, 6f), Line);
        Pass.Fill(new(place.X + at * room, place.Y, HandleWidth, height), Handle);
        return value;
    }
}
