namespace VQ.UI;

/// <summary>Shows its value through everything on it and below it that has states: 1 on, 0 off.</summary>
public class VQ_SwitchButton : VQ_SwitchBase
{
    private VQ_UIImage? _img;

    public new VQ_UIImage? Image => _img != null ? _img : _img = GetComponent<VQ_UIImage>();

    protected override void OnValueChanged(bool val)
    {
        MultipleStates.Push(Owner, val ? 1 : 0, onlyWilling: false);
        base.OnValueChanged(val);
    }
}
