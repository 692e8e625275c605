using Stage;
using Stage.UI;

namespace Touching;

/// <summary>
/// Reaches the touch controls by the names of their objects and of their axes. For an unknown name, getters return
/// zero, false or null, and setters do nothing.
/// </summary>
public sealed partial class TouchHub : ScriptComponent
{
    [PerHost]
    private static TouchHub? instance;

    /// <summary>Controls outlive a hub that is destroyed, and the next one finds them.</summary>
    [PerHost]
    internal static readonly List<TouchControl> Controls = [];

    /// <summary>Made on first use, and kept across scenes.</summary>
    public static TouchHub Instance
    {
        get
        {
            if (instance != null)
                return instance;
            SceneObject owner = new("TouchHub");
            KeepAcrossScenes(owner);
            return instance = owner.AddComponent<TouchHub>();
        }
    }

    /// <summary>Touches that begin on the user interface are no gestures.</summary>
    public bool UICompatibility { get; set; } = true;

    /// <summary>Controls register themselves when they are created.</summary>
    public void Register(TouchControl control)
    {
        if (!Controls.Contains(control))
            Controls.Add(control);
    }

    public void Unregister(TouchControl control) => Controls.Remove(control);

    public static TouchControl? GetControl(string name) => Controls.Find(control => control.Name == name);

    public static TouchStick? GetStick(string name) => GetControl(name) as TouchStick;

    public static TouchPad? GetPad(string name) => GetControl(name) as TouchPad;

    public static bool GetVisible(string name) => Read(name, control => control.Visible);

    public static void SetVisible(string name, bool visible) => Write(name, control => control.Visible = visible);

    public static bool GetActivated(string name) => Read(name, control => control.Activated);

    public static void SetActivated(string name, bool activated) =>
        Write(name, control => control.Activated = activated);

    public static bool GetSwipeIn(string name) => Read(name, control => control.SwipeIn);

    public static void SetSwipeIn(string name, bool swipeIn) => Write(name, control => control.SwipeIn = swipeIn);

    public static bool GetSwipeOut(string name) => Read(name, control => control.SwipeOut);

    public static void SetSwipeOut(string name, bool swipeOut) => Write(name, control => control.SwipeOut = swipeOut);

    public static bool GetEnableX(string name) => Read(name, control => control.EnableX);

    public static void SetEnableX(string name, bool enabled) => Write(name, control => control.EnableX = enabled);

    public static bool GetEnableY(string name) => Read(name, control => control.EnableY);

    public static void SetEnableY(string name, bool enabled) => Write(name, control => control.EnableY = enabled);

    public static Vector2 GetSpeed(string name) => Read(name, control => control.Speed);

    public static void SetSpeed(string name, Vector2 speed) => Write(name, control => control.Speed = speed);

    public static Vector2 GetInertia(string name) => Read(name, control => control.Inertia);

    public static void SetInertia(string name, Vector2 inertia) => Write(name, control => control.Inertia = inertia);

    /// <summary>Only a stick has a dead zone.</summary>
    public static float GetDeadZone(string name) => GetStick(name) is var stick && stick != null ? stick.DeadZone : 0f;

    public static void SetDeadZone(string name, float deadZone)
    {
        TouchStick? stick = GetStick(name);
        if (stick != null)
            stick.DeadZone = deadZone;
    }

    public static bool IsTouched(string name) => Read(name, control => control.IsTouched);

    public static Vector2 GetValue(string name) => Read(name, control => control.Value);

    public static void Release(string name) => Write(name, control => control.Release());

    /// <summary>The picture of the control's own image.</summary>
    public static Sprite? GetSprite(string name) => Read(name, control => SpriteOf(control.Node));

    public static void SetSprite(string name, Sprite? sprite) => Write(name, control => Show(control.Node, sprite));

    public static Sprite? GetThumbSprite(string name) => SpriteOf(ThumbOf(name));

    public static void SetThumbSprite(string name, Sprite? sprite) => Show(ThumbOf(name), sprite);

    /// <summary>Of several controls with this axis, the one that is being moved supplies the value.</summary>
    public static float GetAxis(string axis) => ReadAxis(axis, (control, along) => Vector2.Dot(control.Value, along));

    /// <summary>True while the axis exceeds its control's threshold in the direction of the sign.</summary>
    public static bool GetAxisHeld(string axis, int sign) =>
        ReadAxis(axis, (control, along) => control.Points(along * Math.Sign(sign)));

    /// <summary>True only in the frame in which the axis crossed that threshold.</summary>
    public static bool GetAxisDown(string axis, int sign) =>
        ReadAxis(axis, (control, along) => control.HasTurned(along * Math.Sign(sign)));

    public static void SetAxisInverted(string axis, bool inverted)
    {
        foreach (TouchControl control in Controls)
        {
            if (control.AxisX == axis)
                control.InvertX = inverted;
            if (control.AxisY == axis)
                control.InvertY = inverted;
        }
    }

    private static T? Read<T>(string name, Func<TouchControl, T> read) =>
        GetControl(name) is var control && control != null ? read(control) : default;

    private static void Write(string name, Action<TouchControl> write)
    {
        TouchControl? control = GetControl(name);
        if (control != null)
            write(control);
    }

    private static T ReadAxis<T>(string axis, Func<TouchControl, Vector2, T> read)
        where T : struct
    {
        TouchControl? control = Controls.Find(c => c.IsMoving && (c.AxisX == axis || c.AxisY == axis));
        return control == null ? default : read(control, control.AxisX == axis ? Vector2.Right : Vector2.Up);
    }

    private static SceneNode? ThumbOf(string name) => GetStick(name) is var stick && stick != null ? stick.Thumb : null;

    private static Image? ImageOf(SceneNode? node) => node == null ? null : node.GetComponent<Image>();

    private static Sprite? SpriteOf(SceneNode? node) =>
        ImageOf(node) is var image && image != null ? image.Sprite : null;

    private static void Show(SceneNode? node, Sprite? sprite)
    {
        Image? image = ImageOf(node);
        if (image != null)
            image.Sprite = sprite;
    }
}
