using Stage.Events;
using Stage.UIEvents;

namespace Stage.UI;

/// <summary>Takes typed text.</summary>
[Requires(typeof(RectNode))]
public class InputField : Selectable, IPointerClickHandler, IBeginDragHandler, IDragHandler, IEndDragHandler, IUpdateSelectedHandler, ISubmitHandler
{
    public enum ContentKind { Standard, Autocorrected, IntegerNumber, DecimalNumber, Alphanumeric, Name, EmailAddress, Password, Pin, Custom }
    public enum InputKind { Standard, AutoCorrect, Password }
    public enum ValidationKind { None, Integer, Decimal, Alphanumeric, Name, EmailAddress }
    public enum LineKind { SingleLine, MultiLineSubmit, MultiLineNewline }
    public class ChangeEvent : StageEvent<string>;
    public class SubmitEvent : StageEvent<string>;

    /// <summary>Gets the text so far, the place and the character; gives the character to insert, or 0 to refuse it.</summary>
    public delegate char ValidateInput(string text, int position, char added);

    public virtual string TextValue { get; set; } = "";
    public Text? TextComponent { get; set; }
    public Graphic? Placeholder { get; set; }
    public ContentKind ContentType { get; set; }
    public InputKind InputType { get; set; }
    public LineKind LineType { get; set; }
    public ValidationKind CharacterValidation { get; set; }
    /// <summary>0: no limit.</summary>
    public int CharacterLimit { get; set; }
    public char AsteriskChar { get; set; } = '*';
    public bool ReadOnly { get; set; }
    public Color SelectionColor { get; set; } = new(0.66f, 0.81f, 1f, 0.75f);
    public Color CaretColor { get; set; } = new(0.2f, 0.2f, 0.2f);
    public bool CustomCaretColor { get; set; }
    public float CaretBlinkRate { get; set; } = 0.85f;
    public int CaretWidth { get; set; } = 1;
    [NotAuthored] public int CaretPosition { get; set; }
    [NotAuthored] public int SelectionAnchorPosition { get; set; }
    [NotAuthored] public int SelectionFocusPosition { get; set; }
    public bool IsFocused { get; private set; }
    public bool WasCanceled { get; private set; }
    public bool MultiLine => LineType != LineKind.SingleLine;

    [NotAuthored] public ChangeEvent OnValueChanged { get; set; } = new();
    [NotAuthored] public SubmitEvent OnEndEdit { get; set; } = new();
    [NotAuthored] public ValidateInput? OnValidateInput { get; set; }

    public void SetTextWithoutNotify(string text) => throw new NotImplementedException();
    public void ActivateInputField() => throw new NotImplementedException();
    public void DeactivateInputField() => throw new NotImplementedException();
    public void MoveTextStart(bool extendSelection) => throw new NotImplementedException();
    public void MoveTextEnd(bool extendSelection) => throw new NotImplementedException();
    public void ForceLabelUpdate() => throw new NotImplementedException();

    /// <summary>Checks one character against the content type.</summary>
    protected virtual char Validate(string text, int position, char added) => throw new NotImplementedException();

    public virtual void OnPointerClick(PointerEventData eventData) => throw new NotImplementedException();
    public virtual void OnBeginDrag(PointerEventData eventData) => throw new NotImplementedException();
    public virtual void OnDrag(PointerEventData eventData) => throw new NotImplementedException();
    public virtual void OnEndDrag(PointerEventData eventData) => throw new NotImplementedException();
    public virtual void OnUpdateSelected(BaseEventData eventData) => throw new NotImplementedException();
    public virtual void OnSubmit(BaseEventData eventData) => throw new NotImplementedException();
}
