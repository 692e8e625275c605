using Stage.UIEvents;

namespace VQ.UI;

/// <summary>Synchronizes the scroll positions of two lists. The one that was dragged last drives the other.</summary>
public class VQ_ListViewBridgeJoint : UIBehaviour
{
    private const float Same = 1e-6f;

    private VQ_UIListView? selectedListView;
    private float lastListViewValue = -1f;

    public VQ_UIListView? listViewA;
    public VQ_UIListView? listViewB;

    protected override void WhenCreated()
    {
        base.WhenCreated();
        if (listViewA == null || listViewB == null)
        {
            Enabled = false;
            return;
        }
        listViewA.onDrag += OnDrag;
        listViewB.onDrag += OnDrag;
    }

    public void OnDrag(VQ_ListViewBase listView, float x, float y) => selectedListView = listView as VQ_UIListView;

    protected override void EachFrame()
    {
        if (selectedListView == null || MathF.Abs(selectedListView.ScrollValue - lastListViewValue) <= Same)
            return;
        lastListViewValue = selectedListView.ScrollValue;
        VQ_UIListView? other = selectedListView == listViewA ? listViewB : listViewA;
        if (other != null)
            other.ScrollValue = lastListViewValue;
    }
}
