using Stage.UI;

namespace VQ.UI;

/// <summary>A toggle group that leaves its toggles as they are when it appears: all may be off then.</summary>
public class VQ_ToggleGroup : ToggleGroup
{
    protected override void WhenStarted() { }

    protected override void WhenEnabled() { }
}
