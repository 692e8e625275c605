/*
 * Holds a text field's settings, its focus life cycle and its pointer handling. Selecting,
 * clicking or submitting only sets wantsFocus; EachLateFrame then calls Focus, which selects the
 * object and opens text entry. Submission, Escape, deselection and disabling lead to End, which
 * closes text entry and reports the result. Text set by code goes through Set, while typing and
 * the pointer change the shared edit object directly. Code that changes edit must then call
 * UpdateLabel, which works out the visible part and the caret anew. Derived classes supply the
 * label and raise the events.
 */
using Stage.UIEvents;

namespace Stage.UI;

/// <summary>
/// The base class of text fields. A field gains keyboard focus when it is clicked or selected, and loses it when
/// another object is selected or editing is submitted or cancelled.
/// </summary>
[Requires(typeof(RectNode))]
public abstract partial class TextEntry
    : Selectable,
        IPointerClickHandler,
        IBeginDragHandler,
        IDragHandler,
        IEndDragHandler,
        IUpdateSelectedHandler,
        ISubmitHandler,
        ILayoutElement
{
    public enum ContentKind
    {
        Standard,
        Autocorrected,
        IntegerNumber,
        DecimalNumber,
        Alphanumeric,
        Name,
        EmailAddress,
        Password,
        Pin,
        Custom,
    }

    public enum InputKind
    {
        Standard,
        AutoCorrect,
        Password,
    }

    public enum ValidationKind
    {
        None,
        Integer,
        Decimal,
        Alphanumeric,
        Name,
        EmailAddress,
    }

    /// <summary>
    /// Both multi-line kinds wrap the text. They differ in the return key, which ends editing in
    /// MultiLineSubmit and adds a line break in MultiLineNewline.
    /// </summary>
    public enum LineKind
    {
        SingleLine,
        MultiLineSubmit,
        MultiLineNewline,
    }

    /// <summary>Seconds between two steps of a selection that is dragged beyond an edge.</summary>
    private const float DragOnDelay = 0.05f;

    private readonly TextEdit edit = new();
    /// <summary>
    /// A scratch layout shared by the display, caret and size code. Its lines and characters belong
    /// to the last text generated, so a method must generate its own before it reads them.
    /// </summary>
    private readonly TextGenerator measuring = new();
    private Graphic? placeholder;
    private InputCaret? caretGraphic;
    private ContentKind contentType;
    private LineKind lineType;
    private InputKind inputType;
    private char asterisk = '*';
    private int characterLimit;
    /// <summary>
    /// Index in the displayed text of the first character that the label holds. It is kept between
    /// updates, so the view scrolls only as far as the caret needs.
    /// </summary>
    private int firstShown;
    private string beforeEdit = "";
    private string shownComposition = "";
    private bool wantsFocus;
    /// <summary>
    /// The left-button drag in progress, or null. Keeping it lets EachLateFrame go on selecting
    /// while the pointer rests beyond an edge.
    /// </summary>
    private PointerEventData? dragged;
    private float draggedOnAt;
    /// <summary>
    /// Start of the blink cycle, reset when the label is updated so that the caret is visible right
    /// after an edit. At the default rate of 0.85 a cycle lasts about 1.18 seconds, and the caret
    /// shows for its first half.
    /// </summary>
    private float caretShownSince;

    /// <summary>
    /// Text set by code is truncated to the limit but not validated. The event is raised only if the text changes.
    /// </summary>
    public virtual string TextValue
    {
        get => edit.Text;
        set => Set(value, true);
    }

    public void SetTextWithoutNotify(string text) => Set(text, false);

    /// <summary>The graphic that displays the text.</summary>
    protected abstract TextGraphic? Label { get; }

    /// <summary>The graphic that is shown while the text is empty.</summary>
    public Graphic? Placeholder
    {
        get => placeholder;
        set
        {
            placeholder = value;
            UpdateLabel();
        }
    }

    /// <summary>A preset for the line, input, validation and keyboard types. Custom leaves them unchanged.</summary>
    public ContentKind ContentType
    {
        get => contentType;
        set
        {
            contentType = value;
            if (value == ContentKind.Custom)
                return;
            if (value is not (ContentKind.Standard or ContentKind.Autocorrected))
                lineType = LineKind.SingleLine;
            inputType = value switch
            {
                ContentKind.Autocorrected => InputKind.AutoCorrect,
                ContentKind.Password or ContentKind.Pin => InputKind.Password,
                _ => InputKind.Standard,
            };
            CharacterValidation = value switch
            {
                ContentKind.IntegerNumber or ContentKind.Pin => ValidationKind.Integer,
                ContentKind.DecimalNumber => ValidationKind.Decimal,
                ContentKind.Alphanumeric => ValidationKind.Alphanumeric,
                ContentKind.Name => ValidationKind.Name,
                ContentKind.EmailAddress => ValidationKind.EmailAddress,
                _ => ValidationKind.None,
            };
            KeyboardType = value switch
            {
                ContentKind.IntegerNumber or ContentKind.Pin => ScreenKeyboardType.NumberPad,
                ContentKind.DecimalNumber => ScreenKeyboardType.DecimalPad,
                ContentKind.EmailAddress => ScreenKeyboardType.EmailAddress,
                _ => ScreenKeyboardType.Default,
            };
            // The current text is cleaned for the new line type but not validated again. Set does
            // nothing if the text stays the same, so the label needs its own update for a changed
            // input type.
            Set(edit.Text, true);
            UpdateLabel();
        }
    }

    public InputKind InputType
    {
        get => inputType;
        set
        {
            inputType = value;
            UpdateLabel();
        }
    }
    public LineKind LineType
    {
        get => lineType;
        set
        {
            lineType = value;
            // In a scene, going to a single line joins the lines, so "a\nb" becomes "ab", and
            // raises the change event.
            Set(edit.Text, true);
            UpdateLabel();
        }
    }
    public ValidationKind CharacterValidation { get; set; }
    public ScreenKeyboardType KeyboardType { get; set; }

    /// <summary>The maximum length of the text. 0 means no limit.</summary>
    public int CharacterLimit
    {
        get => characterLimit;
        set
        {
            // A negative limit counts as none. A lower limit cuts a text that is too long at once
            // and raises the change event.
            characterLimit = Math.Max(0, value);
            Set(edit.Text, true);
        }
    }
    public char AsteriskChar
    {
        get => asterisk;
        set
        {
            asterisk = value;
            UpdateLabel();
        }
    }
    public bool ReadOnly { get; set; }
    public Color SelectionColor { get; set; } = new(0.66f, 0.81f, 1f, 0.75f);
    public Color CaretColor { get; set; } = new(0.2f, 0.2f, 0.2f);

    /// <summary>Whether to use <see cref="CaretColor"/> instead of the colour of the text.</summary>
    public bool CustomCaretColor { get; set; }

    /// <summary>Blinks per second.</summary>
    public float CaretBlinkRate { get; set; } = 0.85f;
    public int CaretWidth { get; set; } = 1;

    [NotAuthored]
    public int CaretPosition
    {
        get => edit.Caret;
        set
        {
            // Moves both ends, which drops the selection; the two properties below move one end
            // each. Positions outside the text are clamped, and one inside a surrogate pair moves
            // to the pair's start.
            edit.MoveTo(value, false);
            UpdateLabel();
        }
    }

    [NotAuthored]
    public int SelectionAnchorPosition
    {
        get => edit.Anchor;
        set
        {
            edit.Anchor = value;
            UpdateLabel();
        }
    }

    [NotAuthored]
    public int SelectionFocusPosition
    {
        get => edit.Caret;
        set
        {
            edit.Caret = value;
            UpdateLabel();
        }
    }
    public bool IsFocused { get; private set; }

    /// <summary>True if the last edit was cancelled, which restores the previous text.</summary>
    public bool WasCanceled { get; private set; }
    public bool MultiLine => lineType != LineKind.SingleLine;

    protected abstract void RaiseChanged(string text);

    /// <param name="submitted">True if the return key ended editing, false if focus was lost.</param>
    protected abstract void RaiseEnded(string text, bool submitted);

    /// <summary>Returns the character to insert in place of the typed one, or 0 to reject it.</summary>
    protected virtual char Check(string text, int position, char added) => Validate(text, position, added);

    private void Set(string? text, bool notify)
    {
        // Null counts as empty. The null character is removed because Validate takes it for the
        // edge of the text.
        text = (text ?? "").Replace("\0", "");
        // Outside a scene, line breaks are kept, so a text set before its line type does not lose
        // its lines.
        if (!MultiLine && IsInScene)
            text = text.Replace("\n", "").Replace("\t", "");
        if (characterLimit > 0)
            text = RichText.Beginning(text, characterLimit, false);
        if (text == edit.Text)
            return;
        // Reset keeps the caret and anchor, limited to the new length, so code can change the text
        // while the user is typing. Without focus the caret goes to the end.
        edit.Reset(text);
        if (!IsFocused)
            edit.MoveTo(text.Length, false);
        UpdateLabel();
        if (notify)
            RaiseChanged(text);
    }

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        UpdateLabel();
    }

    protected override void WhenDisabled()
    {
        DeactivateInputField();
        base.WhenDisabled();
    }

    protected override void WhenRectChanged()
    {
        base.WhenRectChanged();
        UpdateLabel();
    }

    /// <summary>Requests keyboard focus, which is taken in the late-frame hook.</summary>
    public void ActivateInputField() => wantsFocus = IsActive() && IsInteractable();

    public void DeactivateInputField() => End(false);

    private void End(bool submitted)
    {
        // Cleared even without focus, so that a field deselected before the late frame does not
        // take the focus after all.
        wantsFocus = false;
        if (!IsFocused)
            return;
        // Set first, because the steps below depend on it: Set moves the caret to the end, Display
        // leaves out the composition, and a nested call from an event handler returns early.
        IsFocused = false;
        dragged = null;
        StageHost.Current.Input.CloseTextEntry();
        if (WasCanceled && RestoresOnEscape)
            Set(beforeEdit, true);
        edit.MoveTo(edit.Caret, false);
        UpdateLabel();
        // Raised last, so that a handler finds the final text and may ask for the focus again.
        RaiseEnded(edit.Text, submitted);
    }

    private protected virtual bool RestoresOnEscape => true;
    private protected virtual bool SelectsAllOnFocus => false;

    private void Focus()
    {
        wantsFocus = false;
        if (IsFocused || !IsActive() || !IsInteractable())
            return;
        // The selection moves before text entry opens: a field that loses it closes its own text
        // entry, which would otherwise close this one's.
        if (EventSystem.Current is var system && system != null && system.SelectedObject != Owner)
            system.SetSelected(Owner);
        IsFocused = true;
        WasCanceled = false;
        beforeEdit = edit.Text;
        if (SelectsAllOnFocus)
            edit.SelectAll();
        // A read-only field still takes focus, so its text can be selected and copied.
        if (!ReadOnly)
            StageHost.Current.Input.OpenTextEntry(KeyboardType, inputType == InputKind.Password);
        UpdateLabel();
    }

    public void MoveTextStart(bool extendSelection)
    {
        edit.MoveTo(0, extendSelection);
        UpdateLabel();
    }

    public void MoveTextEnd(bool extendSelection)
    {
        edit.MoveTo(edit.Text.Length, extendSelection);
        UpdateLabel();
    }

    public void ForceLabelUpdate() => UpdateLabel();

    /// <summary>Whether an object is the field's own scroll bar, or a part of that.</summary>
    internal virtual bool IsScrolledBy(SceneObject? pressed) => false;

    public override void OnSelect(BaseEventData eventData)
    {
        base.OnSelect(eventData);
        ActivateInputField();
    }

    public override void OnDeselect(BaseEventData eventData)
    {
        DeactivateInputField();
        base.OnDeselect(eventData);
    }

    public virtual void OnSubmit(BaseEventData eventData)
    {
        // End leaves the object selected, so submitting it again is a way back into editing.
        if (!IsFocused)
            ActivateInputField();
    }

    public virtual void OnPointerClick(PointerEventData eventData)
    {
        // The object under the press counts, so a scroll bar that is pressed and then released
        // over the text does not start editing.
        if (
            eventData.Button == PointerEventData.InputButton.Left
            && !IsScrolledBy(eventData.PointerPressRaycast.Object)
        )
            ActivateInputField();
    }

    public override void OnPointerDown(PointerEventData eventData)
    {
        base.OnPointerDown(eventData);
        if (!IsInteractable())
            return;
        edit.MoveTo(PlaceAt(eventData, eventData.Position), false);
        if (eventData.ClickCount == 2)
            edit.SelectWord();
        else if (eventData.ClickCount > 2)
            edit.SelectAll();
        UpdateLabel();
    }

    public virtual void OnBeginDrag(PointerEventData eventData)
    {
        dragged = IsFocused && eventData.Button == PointerEventData.InputButton.Left ? eventData : null;
        if (dragged is not null)
            edit.Anchor = PlaceAt(eventData, eventData.PressPosition).Character; // gaining the focus may have moved it
    }

    public virtual void OnEndDrag(PointerEventData eventData) => dragged = null;

    public virtual void OnDrag(PointerEventData eventData)
    {
        if (dragged is null)
            return;
        edit.MoveTo(PlaceAt(eventData, eventData.Position), true);
        UpdateLabel();
    }

    /// <summary>Selects one more character, or line, while the pointer is held beyond an edge of the text.</summary>
    private void DragOn(PointerEventData pointer)
    {
        draggedOnAt = Time.Unscaled;
        RectNode? area = Label != null ? Label.RectNode : null;
        if (
            area == null
            || !RectNodeUtility.ScreenPointToLocalPoint(
                area,
                pointer.Position,
                pointer.PressEventCamera,
                out Vector2 point
            )
        )
            return;
        int axis = MultiLine ? 1 : 0;
        // In an area from 0 to 100, a point at 120 gives 1, one at -5 gives -1, and one at 50
        // gives 0, which ends the step.
        int beyond =
            point[axis] > area.Rect.Max[axis] ? 1
            : point[axis] < area.Rect.Min[axis] ? -1
            : 0;
        if (beyond == 0)
            return;
        // Y grows upwards, so a pointer above the top (beyond is 1) needs the previous line,
        // LineAway(-1). Sideways, Right turns the step round for right-to-left text.
        if (MultiLine)
            edit.MoveTo(LineAway(-beyond), true);
        else
            edit.Move(beyond * Right, true, false);
        UpdateLabel();
    }

    protected internal override void EachLateFrame()
    {
        // Focus runs first, because its label update creates the caret graphic that Blink needs.
        if (wantsFocus)
            Focus();
        if (dragged is not null && Time.Unscaled - draggedOnAt >= DragOnDelay)
            DragOn(dragged);
        if (IsFocused && caretGraphic != null)
            caretGraphic.Blink(IsCaretOn);
    }

    public virtual void MeasureHorizontal() { }

    public virtual void MeasureVertical() { }

    public virtual float MinWidth => 0f;
    public virtual float MinHeight => 0f;
    public virtual float FlexibleWidth => -1f;
    public virtual float FlexibleHeight => -1f;
    public virtual int LayoutPriority => 1;
    /// <summary>
    /// Measured without wrapping on a single line, or wrapped at the label's present width, then
    /// converted from pixels to units: 300 pixels at 2 per unit give 150.
    /// </summary>
    public virtual float PreferredWidth =>
        Label == null ? 0f : measuring.PreferredWidth(edit.Text, Unbounded(Label)) / Label.PixelsPerUnit;
    public virtual float PreferredHeight =>
        Label == null ? 0f : measuring.PreferredHeight(edit.Text, Unbounded(Label)) / Label.PixelsPerUnit;
}
