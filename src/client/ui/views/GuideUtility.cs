using Stage.UI;
using Stage.UIEvents;
using VQ.UI;

/// <summary>Lets the tutorial press a control for the player.</summary>
public class GuideUtility : ScriptComponent
{
    /// <summary>What a press of the player would do: a toggle turns over, a list cell is clicked, anything else is pressed, clicked and let go.</summary>
    public static void SimulateMultiExecute(SceneObject? go)
    {
        if (go == null) return;
        bool isCell = go.GetComponent<VQ_UIListViewCell>() != null;
        Toggle? toggle = go.GetComponentInChildren<Toggle>();
        if (toggle != null && !isCell)
        {
            toggle.IsOn = !toggle.IsOn;
            return;
        }
        if (!isCell) ExecutePointerDown(go);
        ExecutePointerClick(go);
        if (!isCell) ExecutePointerUp(go);
    }

    // To the object alone: a button's label does not lead to the button.
    public static void ExecutePointerClick(SceneObject? go) => Deliver.To(go, Pointer(), Deliver.PointerClick);
    public static void ExecutePointerDown(SceneObject? go) => Deliver.To(go, Pointer(), Deliver.PointerDown);
    public static void ExecutePointerUp(SceneObject? go) => Deliver.To(go, Pointer(), Deliver.PointerUp);

    private static PointerEventData Pointer() => new(EventSystem.Current);
}

/// <summary>Stands with the controls of the game world, so that a touch on a window is not one on the world.</summary>
public class TapwiseUntil : ScriptComponent
{
    private readonly List<RaycastResult> uiRaycastResultCache = [];

    /// <summary>The topmost object of the user interface at a point of the screen.</summary>
    public SceneObject? IsScreenPositionOverUI(Vector2 screenPosition)
    {
        EventSystem? events = EventSystem.Current;
        if (events == null) return null;
        events.RaycastAll(new PointerEventData(events) { Position = screenPosition }, uiRaycastResultCache);
        SceneObject? over = uiRaycastResultCache.Find(hit => hit.Object != null).Object;
        uiRaycastResultCache.Clear();
        return over;
    }

    /// <summary>Hidden controls still take touches.</summary>
    public void SetTapwiseShowState(bool isShow)
    {
        CanvasGroup? group = GetComponent<CanvasGroup>();
        if (group == null) group = Owner.AddComponent<CanvasGroup>();
        group.Alpha = isShow ? 1f : 0f;
    }
}

/// <summary>Input as plain numbers.</summary>
public static class InputConst
{
    public static void GetInputMouseScrollDelta(out float x, out float y) => (x, y) = (Input.MouseScrollDelta.X, Input.MouseScrollDelta.Y);
}
