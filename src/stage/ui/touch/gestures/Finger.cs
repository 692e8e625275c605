using Stage;

namespace Touching.Gestures;

/// <summary>
/// Where a touch is and what it picked. Positions are pixels from the lower left; for two fingers they are the
/// midpoint.
/// </summary>
public class Finger
{
    /// <summary>The touch's finger id, or -1 for two fingers together.</summary>
    public int FingerIndex { get; set; }
    public int TouchCount { get; set; }
    public Vector2 StartPosition { get; set; }
    public Vector2 Position { get; set; }
    public Vector2 DeltaPosition { get; set; }

    /// <summary>Unscaled seconds since the touch began.</summary>
    public float ActionTime { get; set; }
    public float DeltaTime { get; set; }

    /// <summary>What lay under the touch when it began, and the camera that saw it.</summary>
    public SceneObject? PickedObject { get; set; }
    public Camera? PickedCamera { get; set; }

    /// <summary>The UI object on which the touch began, or null.</summary>
    public SceneObject? PickedUIElement { get; set; }
}
