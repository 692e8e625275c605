namespace Stage;

/// <summary>
/// Helpers for writing immediate-mode controls: control IDs, coordinate conversion and pointer capture.
/// </summary>
public class GuiUtility
{
    /// <summary>The ID of the control that is being pressed, or 0.</summary>
    public static int HotControl
    {
        get => Gui.Pass.Hot;
        set => Gui.Pass.Hot = value;
    }
    public static int KeyboardControl
    {
        get => Gui.Pass.Keyboard;
        set => Gui.Pass.Keyboard = value;
    }
    public static string SystemCopyBuffer
    {
        get => Clipboard.Text;
        set => Clipboard.Text = value;
    }

    /// <summary>Always false: the immediate-mode GUI has no modal windows.</summary>
    public static bool HasModalWindow => false;

    /// <summary>
    /// Returns the next control's ID. It is stable across frames as long as the controls before it stay the same.
    /// </summary>
    public static int GetControlID() => Gui.Pass.NextControl();

    /// <summary>Converts from GUI space to pixels from the screen's upper left corner.</summary>
    public static Vector2 GUIToScreenPoint(Vector2 point) => Gui.Matrix.MultiplyPoint3x4(point);

    public static Vector2 ScreenToGUIPoint(Vector2 point) => Gui.Matrix.Inverse.MultiplyPoint3x4(point);

    public static Rect GUIToScreenRect(Rect rect) => new(GUIToScreenPoint(rect.Position), rect.Size);

    public static Rect ScreenToGUIRect(Rect rect) => new(ScreenToGUIPoint(rect.Position), rect.Size);

    /// <summary>Rotates the controls that follow clockwise, in degrees.</summary>
    public static void RotateAroundPivot(float angle, Vector2 pivot) =>
        Around(Matrix4x4.Rotate(Quaternion.Euler(0f, 0f, angle)), pivot);

    public static void ScaleAroundPivot(Vector2 scale, Vector2 pivot) =>
        Around(Matrix4x4.Scale(new(scale.X, scale.Y, 1f)), pivot);

    private static void Around(Matrix4x4 change, Vector2 pivot) =>
        Gui.Matrix = Matrix4x4.Translate(-(Vector3)pivot) * change * Matrix4x4.Translate(pivot) * Gui.Matrix;
}
