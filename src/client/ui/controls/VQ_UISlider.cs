using Stage.Events;
using Stage.UI;
using Stage.UIEvents;

namespace VQ.UI;

/// <summary>
/// A slider with a value label and a multi-state fill image. It also raises press and release events.
/// </summary>
public class VQ_UISlider : Slider
{
    [Authored]
    private Text? m_Text = null;

    public ValueEvent? onPointerUp { get; set; } = new();
    public ValueEvent? onPointerDown { get; set; } = new();

    public override void OnPointerDown(PointerEventData eventData)
    {
        base.OnPointerDown(eventData);
        onPointerDown?.Invoke(Value);
    }

    public override void OnPointerUp(PointerEventData eventData)
    {
        base.OnPointerUp(eventData);
        onPointerUp?.Invoke(Value);
    }

    /// <summary>Sets the label. A null or empty text is ignored.</summary>
    public void SetText(string? text)
    {
        if (!string.IsNullOrEmpty(text) && m_Text != null && m_Text.TextValue != text)
            m_Text.TextValue = text;
    }

    public void SetValueWithText(float val, string text = "")
    {
        Value = val;
        SetText(text);
    }

    public void ChangeDisplayState(int state)
    {
        VQ_UIImage? fill = FillRect == null ? null : FillRect.GetComponent<VQ_UIImage>();
        if (fill != null)
            fill.SetState(state);
    }

    public void SetSliderEvent(StageAction<float> listener) => OnValueChanged.AddListener(listener);

    public void SetPointerUpEvent(StageAction<float> listener) => (onPointerUp ??= new()).AddListener(listener);

    public void SetPointerDownEvent(StageAction<float> listener) => (onPointerDown ??= new()).AddListener(listener);
}
