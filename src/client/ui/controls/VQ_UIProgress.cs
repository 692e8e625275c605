using Stage.Events;

namespace VQ.UI;

/// <summary>A progress bar. It fills the image of the child "Progress" unless another image is assigned.</summary>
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

    /// <summary>The fill from 0 to 1, or -1 if there is no image. Listeners receive the unclamped value.</summary>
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
