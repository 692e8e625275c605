using Stage.Events;

namespace Stage.UI;

/// <summary>A text field that displays its contents in a <see cref="Text"/> component.</summary>
public class InputField : TextEntry
{
    public class ChangeEvent : StageEvent<string>;

    /// <summary>Validates a typed character. Returns the character to insert, or 0 to reject it.</summary>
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

    protected override void RaiseChanged(string text) => OnValueChanged.Invoke(text);

    protected override void RaiseEnded(string text, bool submitted) => OnEndEdit.Invoke(text);

    protected override char Check(string text, int position, char added) =>
        OnValidateInput is null ? base.Check(text, position, added) : OnValidateInput(text, position, added);
}
