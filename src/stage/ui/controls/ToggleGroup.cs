using Stage.UIEvents;

namespace Stage.UI;

/// <summary>Keeps at most one of its toggles on, and always one unless all may be off.</summary>
public class ToggleGroup : UIBehaviour
{
    private readonly List<Toggle> toggles = [];

    /// <summary>The toggle that was on when it left the group, until it is known whether it was destroyed.</summary>
    private Toggle? left;

    public bool AllowSwitchOff { get; set; }

    /// <summary>The toggle that was turned on last, by the player or by code, even while it was hidden.</summary>
    internal Toggle? LastChosen { get; set; }

    protected internal override void WhenStarted() => EnsureValidState();

    protected override void WhenEnabled() => EnsureValidState();

    public void RegisterToggle(Toggle toggle)
    {
        if (!toggles.Contains(toggle))
            toggles.Add(toggle);
    }

    public void UnregisterToggle(Toggle toggle)
    {
        if (toggles.Remove(toggle) && toggle.IsOn)
            left = toggle;
    }

    protected internal override void EachLateFrame()
    {
        if (ReferenceEquals(left, null) || left != null)
            return;
        left = null;
        EnsureValidState();
    }

    /// <summary>Turns the others off.</summary>
    public void NotifyToggleOn(Toggle toggle, bool sendCallback = true)
    {
        foreach (Toggle other in toggles.ToArray())
            if (other != toggle)
            {
                if (sendCallback)
                    other.IsOn = false;
                else
                    other.SetIsOnWithoutNotify(false);
            }
    }

    public bool AnyTogglesOn() => toggles.Exists(t => t.IsOn);

    public List<Toggle> ActiveToggles() => toggles.FindAll(t => t.IsOn);

    public Toggle? GetFirstActiveToggle() => toggles.Find(t => t.IsOn);

    public void SetAllTogglesOff(bool sendCallback = true)
    {
        bool allowed = AllowSwitchOff;
        AllowSwitchOff = true;
        foreach (Toggle toggle in toggles.ToArray())
        {
            if (sendCallback)
                toggle.IsOn = false;
            else
                toggle.SetIsOnWithoutNotify(false);
        }
        AllowSwitchOff = allowed;
    }

    /// <summary>
    /// Turns on the first toggle if one must be on, and turns off all but the first of those that are on.
    /// </summary>
    public void EnsureValidState()
    {
        if (!AllowSwitchOff && toggles.Count > 0 && !AnyTogglesOn())
            toggles[0].IsOn = true;
        if (GetFirstActiveToggle() is var first && first != null && toggles.Count(t => t.IsOn) > 1)
            NotifyToggleOn(first);
    }
}
