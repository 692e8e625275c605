using Stage.UI;
using Stage.UIEvents;
using VQ.UI;

/// <summary>Lets the tutorial press a control for the player.</summary>
public class GuideUtility : ScriptComponent
{
    /// <summary>
    /// Simulates a tap. A toggle is flipped, a list cell is clicked, and anything else gets down, click and up events.
    /// </summary>
    public static void SimulateMultiExecute(SceneObject? go)
    {
        if (go == null)
            return;
        bool isCell = go.GetComponent<VQ_UIListViewCell>() != null;
        Toggle? toggle = go.GetComponentInChildren<Toggle>();
        if (toggle != null && !isCell)
        {
            toggle.IsOn = !toggle.IsOn;
            return;
        }
        if (!isCell)
            ExecutePointerDown(go);
        ExecutePointerClick(go);
        if (!isCell)
            ExecutePointerUp(go);
    }

    // These events do not bubble, so one sent to a button's label does not reach the button.
    public static void ExecutePointerClick(SceneObject? go) => Deliver.To(go, Pointer(), Deliver.PointerClick);

    public static void ExecutePointerDown(SceneObject? go) => Deliver.To(go, Pointer(), Deliver.PointerDown);

    public static void ExecutePointerUp(SceneObject? go) => Deliver.To(go, Pointer(), Deliver.PointerUp);

    private static PointerEventData Pointer() => new(EventSystem.Current);
}
