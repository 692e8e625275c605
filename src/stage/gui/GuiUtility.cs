namespace Stage;

/// <summary>What immediate-mode controls are made of: their numbers, their space and who holds the pointer.</summary>
public class GuiUtility
{
    /// <summary>The control that took the press; 0 for none.</summary>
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

    /// <summary>Nothing of this kind holds back the rest of the UI.</summary>
    public static bool HasModalWindow => false;

    /// <summary>
    /// The number of the next control. It is the same in each frame as long as the controls before it are.
    /// </summary>
    public static int GetControlID() => Gui.Pass.NextControl();

    /// <summary>From the space of the controls to pixels from the screen's upper left corner.</summary>
    public static Vector2 GUIToScreenPoint(Vector2 point) => Gui.Matrix.MultiplyPoint3x4(point);

    public static Vector2 ScreenToGUIPoint(Vector2 point) => Gui.Matrix.Inverse.MultiplyPoint3x4(point);

    public static Rect GUIToScreenRect(Rect rect) => new(GUIToScreenPoint(rect.Position), rect.Size);

    public static Rect ScreenToGUIRect(Rect rect) => new(ScreenToGUIPoint(rect.Position), rect.Size);

    /// <summary>Turns what follows, in degrees, clockwise.</summary>
    public static void RotateAroundPivot(float angle, Vector2 pivot) =>
        Around(Matrix4x4.Rotate(Quaternion.Euler(0f, 0f, angle)), pivot);

    public static void ScaleAroundPivot(Vector2 scale, Vector2 pivot) =>
        Around(Matrix4x4.Scale(new(scale.X, scale.Y, 1f)), pivot);

    private static void Around(Matrix4x4 change, Vector2 pivot) =>
        Gui.Matrix = Matrix4x4.Translate(-(Vector3)pivot) * change * Matrix4x4.Translate(pivot) * Gui.Matrix;
}
