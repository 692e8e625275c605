using Stage.UI;

namespace VQ.UI;

/// <summary>
/// A toggle group that does not enforce a selection when it is enabled, so all toggles can start off.
/// </summary>
public class VQ_ToggleGroup : ToggleGroup
{
    protected override void WhenStarted() { }

    protected override void WhenEnabled() { }
}
