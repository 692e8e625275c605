using Stage;
using Stage.Events;
using Stage.UI;
using Stage.UIEvents;

namespace TextMesh;

/// <summary>Takes typed text and shows it through a text of this module.</summary>
public class TextMeshInput : TextEntry
{
    public class TextEvent : StageEvent<string>;

    /// <summary>Gets the text so far, the place and the character; gives the character to insert, or 0 to refuse it.</summary>
    public delegate char Validator(string text, int position, char added);

    private TextMeshBase? textComponent;

    public TextMeshBase? TextComponent { get => textComponent; set { textComponent = value; UpdateLabel(); } }
    [NotAuthored] public TextEvent OnValueChanged { get; set; } = new();
    [NotAuthored] public TextEvent OnEndEdit { get; set; } = new();
    /// <summary>The return key ended the entry.</summary>
    [NotAuthored] public TextEvent OnSubmitted { get; set; } = new();
    [NotAuthored] public TextEvent OnSelected { get; set; } = new();
    [NotAuthored] public TextEvent OnDeselected { get; set; } = new();
    [NotAuthored] public Validator? OnValidateInput { get; set; }

    protected override TextGraphic? Label => textComponent;
    protected override void TellChanged(string text) => OnValueChanged.Invoke(text);
    protected override char Check(string text, int position, char added) => OnValidateInput is null ? base.Check(text, position, added) : OnValidateInput(text, position, added);

    protected override void TellEnded(string text, bool submitted)
    {
        OnEndEdit.Invoke(text);
        if (submitted) OnSubmitted.Invoke(text);
    }

    public override void OnSelect(BaseEventData eventData) { base.OnSelect(eventData); OnSelected.Invoke(TextValue); }
    public override void OnDeselect(BaseEventData eventData) { base.OnDeselect(eventData); OnDeselected.Invoke(TextValue); }
}
