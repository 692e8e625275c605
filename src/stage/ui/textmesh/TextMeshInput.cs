using Stage;
using Stage.Events;
using Stage.UI;
using Stage.UIEvents;

namespace TextMesh;

/// <summary>A text field that displays its contents in a <see cref="TextMeshBase"/> component.</summary>
public class TextMeshInput : TextEntry, IScrollHandler
{
    public class TextEvent : StageEvent<string>;

    /// <summary>Validates a typed character. Returns the character to insert, or 0 to reject it.</summary>
    public delegate char Validator(string text, int position, char added);

    private TextMeshBase? textComponent;

    public TextMeshBase? TextComponent
    {
        get => textComponent;
        set
        {
            textComponent = value;
            UpdateLabel();
        }
    }

    [NotAuthored]
    public TextEvent OnValueChanged { get; set; } = new();

    [NotAuthored]
    public TextEvent OnEndEdit { get; set; } = new();

    /// <summary>The return key ended the entry.</summary>
    [NotAuthored]
    public TextEvent OnSubmitted { get; set; } = new();

    [NotAuthored]
    public TextEvent OnSelected { get; set; } = new();

    [NotAuthored]
    public TextEvent OnDeselected { get; set; } = new();

    [NotAuthored]
    public Validator? OnValidateInput { get; set; }

    /// <summary>Lines for one notch of the wheel.</summary>
    public float ScrollSensitivity { get; set; } = 1f;

    protected override TextGraphic? Label => textComponent;

    protected override void RaiseChanged(string text) => OnValueChanged.Invoke(text);

    protected override char Check(string text, int position, char added) =>
        OnValidateInput is null ? base.Check(text, position, added) : OnValidateInput(text, position, added);

    protected override void RaiseEnded(string text, bool submitted)
    {
        OnEndEdit.Invoke(text);
        if (submitted)
            OnSubmitted.Invoke(text);
    }

    /// <summary>A single-line field passes the wheel event on to its ancestors.</summary>
    public virtual void OnScroll(PointerEventData eventData)
    {
        if (ScrollLines((int)MathF.Round(-eventData.ScrollDelta.Y * ScrollSensitivity)) || Node.Parent == null)
            return;
        Deliver.Upwards(Node.Parent.Owner, eventData, Deliver.Scroll);
    }

    public override void OnSelect(BaseEventData eventData)
    {
        base.OnSelect(eventData);
        OnSelected.Invoke(TextValue);
    }

    public override void OnDeselect(BaseEventData eventData)
    {
        base.OnDeselect(eventData);
        OnDeselected.Invoke(TextValue);
    }
}
