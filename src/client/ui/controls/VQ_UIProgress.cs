using Stage.Events;

namespace VQ.UI;

/// <summary>A progress bar. It fills the image of the child "Progress" unless another image is assigned.</summary>
public class VQ_UIProgress : VQ_ComponentBase
{
    [Authored]
    private VQ_UIImage? slider = null;

    public StageAction<float>? onValueChanged { get; set; }

    /// <summary>Looked up on use, because scripts fill bars on pages that have not been shown yet.</summary>
    private VQ_UIImage? Bar => slider != null ? slider : slider = VQ_Base.FindProperty<VQ_UIImage>(Node, "Progress");

    /// <summary>The fill from 0 to 1, or -1 if there is no image. Listeners receive the unclamped value.</summary>
    [NotAuthored]
    public float Value
    {
        get => Bar == null ? -1f : Bar.FillAmount;
        set
        {
            if (Bar == null)
                return;
            Bar.FillAmount = value;
            onValueChanged?.Invoke(value);
        }
    }

    public void ChangeDisplayState(int state) => Bar!.SetState(state);
}
