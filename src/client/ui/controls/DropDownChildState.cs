using Stage.UI;

namespace VQ.UI;

/// <summary>Pushes the selection state of a dropdown entry to the multi-state components in it.</summary>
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
