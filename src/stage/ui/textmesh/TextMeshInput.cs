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
    private Scrollbar? verticalBar;
    private int fontSize;
    private string selected = "";

    public TextMeshBase? TextComponent
    {
        get => textComponent;
        set
        {
            textComponent = value;
            UpdateLabel();
        }
    }

    /// <summary>The font size of the text and its placeholder. With 0, each keeps its own.</summary>
    public int FontSize
    {
        get => fontSize;
        set
        {
            fontSize = Math.Max(0, value);
            UpdateLabel();
        }
    }

    /// <summary>The most lines that can be typed, with those that come from wrapping. 0 means no limit.</summary>
    public int LineLimit { get; set; }

    /// <summary>Selects the whole text when the field gains the focus, so that typing replaces it.</summary>
    public bool SelectAllOnFocus { get; set; }

    /// <summary>Whether Escape brings back the text from before the edit.</summary>
    public bool RestoreOnEscape { get; set; } = true;

    /// <summary>Whether tags style the text while nobody edits it.</summary>
    public bool RichText
    {
        get;
        set
        {
            field = value;
            UpdateLabel();
        }
    }

    /// <summary>Scrolls a field of several lines. Its value is 1 at the first line, as for a scroll view.</summary>
    public Scrollbar? VerticalScrollbar
    {
        get => verticalBar;
        set
        {
            ListenToBar(false);
            verticalBar = value;
            ListenToBar(IsActiveAndEnabled);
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

    /// <summary>Raised with the selected text when there was no selection before.</summary>
    [NotAuthored]
    public TextEvent OnSelectionBegan { get; set; } = new();

    /// <summary>Raised with the text that was selected last.</summary>
    [NotAuthored]
    public TextEvent OnSelectionEnded { get; set; } = new();

    [NotAuthored]
    public Validator? OnValidateInput { get; set; }

    /// <summary>Lines for one notch of the wheel.</summary>
    public float ScrollSensitivity { get; set; } = 1f;

    protected override TextGraphic? Label => textComponent;
    private protected override bool SupportsRichText => RichText;
    private protected override bool RestoresOnEscape => RestoreOnEscape;
    private protected override bool SelectsAllOnFocus => SelectAllOnFocus;

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        ListenToBar(true);
    }

    protected override void WhenDisabled()
    {
        ListenToBar(false);
        base.WhenDisabled();
    }

    private void ListenToBar(bool on)
    {
        if (verticalBar == null)
            return;
        verticalBar.OnValueChanged.RemoveListener(ScrollTo);
        if (on)
            verticalBar.OnValueChanged.AddListener(ScrollTo);
    }

    protected override void UpdateLabel()
    {
        if (fontSize > 0 && IsInScene)
        {
            if (textComponent != null)
                textComponent.FontSize = fontSize;
            if (Placeholder is TextGraphic hint && hint != null)
                hint.FontSize = fontSize;
        }
        base.UpdateLabel();
    }

    private protected override bool HasRoomFor(string text, int position, string added) =>
        LineLimit == 0
        || !MultiLine
        || CountLines(text.Insert(position, added)) <= Math.Max(LineLimit, CountLines(text));

    private protected override void WhenShown()
    {
        string before = selected;
        int start = Math.Min(SelectionAnchorPosition, SelectionFocusPosition);
        selected = TextValue[start..Math.Max(SelectionAnchorPosition, SelectionFocusPosition)];
        if (before.Length == 0 && selected.Length > 0)
            OnSelectionBegan.Invoke(selected);
        else if (before.Length > 0 && selected.Length == 0)
            OnSelectionEnded.Invoke(before);

        if (verticalBar == null)
            return;
        (int first, int count, int all) = LinesInView;
        verticalBar.Size = (float)count / all;
        verticalBar.SetValueWithoutNotify(count < all ? 1f - (float)first / (all - count) : 1f);
    }

    internal override bool IsScrolledBy(SceneObject? pressed) =>
        pressed != null && verticalBar != null && pressed.Node.IsChildOf(verticalBar.Node);

    private void ScrollTo(float value)
    {
        (int first, int count, int all) = LinesInView;
        ScrollLines((int)MathF.Round((1f - value) * (all - count)) - first);
    }

    protected override void RaiseChanged(string text) => OnValueChanged.Invoke(text);

    protected override char Check(string text, int position, char added) =>
        OnValidateInput is null ? base.Check(text, position, added) : OnValidateInput(text, position, added);

    protected override void RaiseEnded(string text, bool submitted)
    {
        OnEndEdit.Invoke(text);
        if (submitted)
            OnSubmitted.Invoke(text);
    }

    /// <summary>A field that has no further lines passes the wheel event on to its ancestors.</summary>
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
