using Stage;

namespace Touching.Gestures;

/// <summary>What the listeners of a gesture receive.</summary>
public sealed class Gesture : Finger
{
    public TouchManager.TouchEvent Type { get; set; }

    /// <summary>The movement of this frame while a swipe or drag lasts, and the whole movement at its end.</summary>
    public Vector2 SwipeVector { get; set; }
    public float SwipeLength => SwipeVector.Length;

    /// <summary>The nearest of the eight directions to <see cref="SwipeVector"/>.</summary>
    public TouchManager.SwipeDirection Swipe =>
        SwipeVector == Vector2.Zero
            ? TouchManager.SwipeDirection.None
            : TouchManager.SwipeDirection.Right + ((int)MathF.Round(GetSwipeAngle() / 45f) & 7);

    /// <summary>By how many pixels the fingers moved apart in this frame; negative when they closed.</summary>
    public float DeltaPinch { get; set; }

    /// <summary>By how many degrees the fingers turned counterclockwise in this frame.</summary>
    public float TwistAngle { get; set; }
    public float TwoFingerDistance { get; set; }

    public Gesture Clone() => (Gesture)MemberwiseClone();

    /// <summary>Degrees counterclockwise from the right, between -180 and 180.</summary>
    public float GetSwipeAngle() => float.RadiansToDegrees(MathF.Atan2(SwipeVector.Y, SwipeVector.X));

    /// <summary>The position as a fraction of the screen's size.</summary>
    public Vector2 GetNormalizedPosition() => new(Position.X / Screen.Width, Position.Y / Screen.Height);

    /// <summary>The point under the touch at this distance in front of the camera.</summary>
    public Vector3 GetWorldPoint(float depth) => View().ScreenToWorldPoint(new(Position.X, Position.Y, depth));

    /// <summary>
    /// The point under the touch that is as far from the camera as the given one, as needed to drag an object.
    /// </summary>
    public Vector3 GetWorldPoint(Vector3 reference) => GetWorldPoint(View().WorldToScreenPoint(reference).Z);

    public bool IsOverUIElement() => GetCurrentUIElement() != null;

    public bool IsOverRect(RectNode rect, Camera? camera = null) =>
        RectNodeUtility.RectangleContainsScreenPoint(rect, Position, camera);

    /// <summary>The UI object that lies under the touch now, or null.</summary>
    public SceneObject? GetCurrentUIElement() => TouchManager.GetUIElementAt(Position);

    /// <summary>The pickable object that lies under the touch now, or null.</summary>
    public SceneObject? GetCurrentObject() => TouchManager.GetObjectAt(Position);

    private Camera View()
    {
        Camera? camera = PickedCamera != null ? PickedCamera : Camera.Main;
        return camera != null ? camera : throw new InvalidOperationException("There is no main camera.");
    }
}
