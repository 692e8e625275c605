using Stage.UI;

namespace VQ.UI;

/// <summary>Tells what lies in an entry of an open list whether the entry is chosen.</summary>
public class DropDownChildState : ScriptComponent
{
    private Toggle? toggle;

    protected override void WhenCreated()
    {
        toggle = GetComponent<Toggle>();
        if (toggle == null)
            return;
        toggle.OnValueChanged.AddListener(_ => SyncState());
        SyncState();
    }

    public void SyncState()
    {
        if (toggle != null)
            MultipleStates.Push(Owner, toggle.IsOn ? 1 : 0);
    }
}
