namespace VQ.UI;

/// <summary>
/// A switch that sets the multi-state components on it and its descendants to 1 when on and 0 when off.
/// </summary>
public class VQ_SwitchButton : VQ_SwitchBase
{
    private VQ_UIImage? _img;

    public new VQ_UIImage? Image => _img != null ? _img : _img = GetComponent<VQ_UIImage>();

    protected override void OnValueChanged(bool val)
    {
        MultipleStates.Push(Owner, val ? 1 : 0, onlyAffected: false);
        base.OnValueChanged(val);
    }
}
