using Stage.UIEvents;

/// <summary>A helper for the in-world touch controls, which detects touches that land on the UI.</summary>
public class TapwiseUntil : ScriptComponent
{
    private readonly List<RaycastResult> uiRaycastResultCache = [];

    /// <summary>The topmost object of the user interface at a point of the screen.</summary>
    public SceneObject? IsScreenPositionOverUI(Vector2 screenPosition)
    {
        EventSystem? events = EventSystem.Current;
        if (events == null)
            return null;
        events.RaycastAll(new PointerEventData(events) { Position = screenPosition }, uiRaycastResultCache);
        SceneObject? over = uiRaycastResultCache.Find(hit => hit.Object != null).Object;
        uiRaycastResultCache.Clear();
        return over;
    }

    /// <summary>Shows or hides the controls. Hidden controls still receive touches.</summary>
    public void SetTapwiseShowState(bool isShow)
    {
        CanvasGroup? group = GetComponent<CanvasGroup>();
        if (group == null)
            group = Owner.AddComponent<CanvasGroup>();
        group.Alpha = isShow ? 1f : 0f;
    }
}
