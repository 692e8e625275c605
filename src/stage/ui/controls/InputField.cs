using Stage.Events;

namespace Stage.UI;

/// <summary>Takes typed text and shows it through a text.</summary>
public class InputField : TextEntry
{
    public class ChangeEvent : StageEvent<string>;

    /// <summary>
    /// Gets the text so far, the place and the character; gives the character to insert, or 0 to refuse it.
    /// </summary>
    public delegate char Validator(string text, int position, char added);

    private Text? textComponent;

    public Text? TextComponent
    {
        get => textComponent;
        set
        {
            textComponent = value;
            UpdateLabel();
        }
    }
    public ChangeEvent OnValueChanged { get; set; } = new();
    public ChangeEvent OnEndEdit { get; set; } = new();

    [NotAuthored]
    public Validator? OnValidateInput { get; set; }

    protected override TextGraphic? Label => textComponent;

    protected override void TellChanged(string text) => OnValueChanged.Invoke(text);

    protected override void TellEnded(string text, bool submitted) => OnEndEdit.Invoke(text);

    protected override char Check(string text, int position, char added) =>
        OnValidateInput is null ? base.Check(text, position, added) : OnValidateInput(text, position, added);
}
