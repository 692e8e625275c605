namespace Stage.UI;

/// <summary>Can reject raycast hits on the graphics of its object and its descendants.</summary>
public interface IRaycastFilter
{
    bool IsRaycastLocationValid(Vector2 screenPoint, Camera? eventCamera);
}
