using Stage.Events;

namespace VQ.UI;

/// <summary>A bar that fills: the child "Progress", unless another image is set.</summary>
public class VQ_UIProgress : VQ_ComponentBase
{
    [Authored]
    private VQ_UIImage? slider = null;

    public StageAction<float>? onValueChanged { get; set; }

    protected override void WhenCreated()
    {
        if (slider == null)
            slider = VQ_Base.FindProperty<VQ_UIImage>(Node, "Progress");
    }

    /// <summary>0 to 1; -1 without an image. Listeners get the value as it was set.</summary>
    [NotAuthored]
    public float Value
    {
        get => slider == null ? -1f : slider.FillAmount;
        set
        {
            if (slider == null)
                return;
            slider.FillAmount = value;
            onValueChanged?.Invoke(value);
        }
    }

    public void ChangeDisplayState(int state) => slider!.SetState(state);
}
