namespace Stage.UI;

/// <summary>
/// Refuses hits on the graphics of its object and below, by the screen point and the camera that sees it.
/// </summary>
public interface IRaycastFilter
{
    bool IsRaycastLocationValid(Vector2 screenPoint, Camera? eventCamera);
}
