using Stage.UIEvents;

namespace Stage.UI;

/// <summary>The base of text fields. One has the focus, and the window's text entry with it, from a click or a selection until another object is
/// selected, the text is submitted or the entry is cancelled.</summary>
[Requires(typeof(RectNode))]
public abstract class TextEntry : Selectable, IPointerClickHandler, IBeginDragHandler, IDragHandler, IEndDragHandler, IUpdateSelectedHandler, ISubmitHandler, ILayoutElement
{
    public enum ContentKind { Standard, Autocorrected, IntegerNumber, DecimalNumber, Alphanumeric, Name, EmailAddress, Password, Pin, Custom }
    public enum InputKind { Standard, AutoCorrect, Password }
    public enum ValidationKind { None, Integer, Decimal, Alphanumeric, Name, EmailAddress }
    public enum LineKind { SingleLine, MultiLineSubmit, MultiLineNewline }
    private readonly TextEdit edit = new();
    private readonly TextGenerator measuring = new();
    private Graphic? placeholder;
    private InputCaret? caretGraphic;
    private ContentKind contentType;
    private LineKind lineType;
    private InputKind inputType;
    private char asterisk = '*';
    private int characterLimit, firstShown;
    private string beforeEdit = "", shownComposition = "";
    private bool wantsFocus, isDragging;
    private float caretShownSince;

    /// <summary>Text set from code is cut to the limit but not checked by character; listeners hear only real changes.</summary>
    public virtual string TextValue { get => edit.Text; set => Set(value, true); }
    public void SetTextWithoutNotify(string text) => Set(text, false);

    /// <summary>What shows the text.</summary>
    protected abstract TextGraphic? Label { get; }
    /// <summary>Seen while there is no text.</summary>
    public Graphic? Placeholder { get => placeholder; set { placeholder = value; UpdateLabel(); } }

    /// <summary>Sets the kind of line, of input and of validation that belong together; Custom leaves them.</summary>
    public ContentKind ContentType
    {
        get => contentType;
        set
        {
            contentType = value;
            if (value == ContentKind.Custom) return;
            if (value is not (ContentKind.Standard or ContentKind.Autocorrected)) lineType = LineKind.SingleLine;
            inputType = value switch { ContentKind.Autocorrected => InputKind.AutoCorrect, ContentKind.Password or ContentKind.Pin => InputKind.Password, _ => InputKind.Standard };
            CharacterValidation = value switch
            {
                ContentKind.IntegerNumber or ContentKind.Pin => ValidationKind.Integer,
                ContentKind.DecimalNumber => ValidationKind.Decimal,
                ContentKind.Alphanumeric => ValidationKind.Alphanumeric,
                ContentKind.Name => ValidationKind.Name,
                ContentKind.EmailAddress => ValidationKind.EmailAddress,
                _ => ValidationKind.None,
            };
            UpdateLabel();
        }
    }

    public InputKind InputType { get => inputType; set { inputType = value; UpdateLabel(); } }
    public LineKind LineType { get => lineType; set { lineType = value; UpdateLabel(); } }
    public ValidationKind CharacterValidation { get; set; }
    public ScreenKeyboardType KeyboardType { get; set; }
    /// <summary>0: no limit.</summary>
    public int CharacterLimit { get => characterLimit; set { characterLimit = Math.Max(0, value); Set(edit.Text, true); } }
    public char AsteriskChar { get => asterisk; set { asterisk = value; UpdateLabel(); } }
    public bool ReadOnly { get; set; }
    public Color SelectionColor { get; set; } = new(0.66f, 0.81f, 1f, 0.75f);
    public Color CaretColor { get; set; } = new(0.2f, 0.2f, 0.2f);
    /// <summary>Else the caret has the colour of the text.</summary>
    public bool CustomCaretColor { get; set; }
    /// <summary>Blinks a second.</summary>
    public float CaretBlinkRate { get; set; } = 0.85f;
    public int CaretWidth { get; set; } = 1;

    [NotAuthored] public int CaretPosition { get => edit.Caret; set { edit.MoveTo(value, false); UpdateLabel(); } }
    [NotAuthored] public int SelectionAnchorPosition { get => edit.Anchor; set { edit.Anchor = value; UpdateLabel(); } }
    [NotAuthored] public int SelectionFocusPosition { get => edit.Caret; set { edit.Caret = value; UpdateLabel(); } }
    public bool IsFocused { get; private set; }
    /// <summary>The last entry was given up, and the text is what it was before.</summary>
    public bool WasCanceled { get; private set; }
    public bool MultiLine => lineType != LineKind.SingleLine;

    protected abstract void TellChanged(string text);
    /// <param name="submitted">By the return key, and not because the focus went elsewhere.</param>
    protected abstract void TellEnded(string text, bool submitted);
    /// <summary>Gives the character to insert in place of the typed one, or 0 to refuse it.</summary>
    protected virtual char Check(string text, int position, char added) => Validate(text, position, added);

    private void Set(string? text, bool notify)
    {
        text = (text ?? "").Replace("\0", "");
        if (!MultiLine) text = text.Replace("\n", "").Replace("\t", "");
        if (characterLimit > 0 && text.Length > characterLimit) text = text[..characterLimit];
        if (text == edit.Text) return;
        edit.Reset(text);
        if (!IsFocused) edit.MoveTo(text.Length, false);
        UpdateLabel();
        if (notify) TellChanged(text);
    }

    protected override void WhenEnabled() { base.WhenEnabled(); UpdateLabel(); }
    protected override void WhenDisabled() { DeactivateInputField(); base.WhenDisabled(); }
    protected override void WhenRectChanged() { base.WhenRectChanged(); UpdateLabel(); }

    /// <summary>Takes the focus at the end of this frame's steps.</summary>
    public void ActivateInputField() => wantsFocus = IsActive() && IsInteractable();

    public void DeactivateInputField() => End(false);

    private void End(bool submitted)
    {
        wantsFocus = false;
        if (!IsFocused) return;
        IsFocused = isDragging = false;
        StageHost.Current.Input.WantsText = false;
        if (WasCanceled) Set(beforeEdit, true);
        edit.MoveTo(edit.Caret, false);
        UpdateLabel();
        TellEnded(edit.Text, submitted);
    }

    private void Focus()
    {
        wantsFocus = false;
        if (IsFocused || !IsActive() || !IsInteractable()) return;
        if (EventSystem.Current is var system && system != null && system.SelectedObject != Owner) system.SetSelected(Owner);
        IsFocused = true;
        WasCanceled = false;
        beforeEdit = edit.Text;
        StageHost.Current.Input.WantsText = !ReadOnly;
        UpdateLabel();
    }

    public void MoveTextStart(bool extendSelection) { edit.MoveTo(0, extendSelection); UpdateLabel(); }
    public void MoveTextEnd(bool extendSelection) { edit.MoveTo(edit.Text.Length, extendSelection); UpdateLabel(); }
    public void ForceLabelUpdate() => UpdateLabel();

    public override void OnSelect(BaseEventData eventData) { base.OnSelect(eventData); ActivateInputField(); }
    public override void OnDeselect(BaseEventData eventData) { DeactivateInputField(); base.OnDeselect(eventData); }
    public virtual void OnSubmit(BaseEventData eventData) { if (!IsFocused) ActivateInputField(); }
    public virtual void OnPointerClick(PointerEventData eventData) { if (eventData.Button == PointerEventData.InputButton.Left) ActivateInputField(); }

    public override void OnPointerDown(PointerEventData eventData)
    {
        base.OnPointerDown(eventData);
        edit.MoveTo(CharacterAt(eventData), false);
        if (eventData.ClickCount > 1) edit.SelectAll();
        UpdateLabel();
    }

    public virtual void OnBeginDrag(PointerEventData eventData) => isDragging = IsFocused && eventData.Button == PointerEventData.InputButton.Left;
    public virtual void OnEndDrag(PointerEventData eventData) => isDragging = false;
    public virtual void OnDrag(PointerEventData eventData)
    {
        if (!isDragging) return;
        edit.Caret = CharacterAt(eventData);
        UpdateLabel();
    }

    public virtual void OnUpdateSelected(BaseEventData eventData)
    {
        if (!IsFocused) return;
        InputState input = StageHost.Current.Input;
        foreach (TypedEvent typed in input.Typed.ToArray())
        {
            if (typed.Key == KeyCode.None) { if (!ReadOnly) Append(typed.Text); }
            else if (!Press(typed.Key, typed.Modifiers)) break;
        }
        eventData.Use();
        if (IsFocused && input.CompositionText != shownComposition) UpdateLabel();
    }

    /// <summary>False when the key ends the entry.</summary>
    private bool Press(KeyCode key, KeyModifiers modifiers)
    {
        bool extend = (modifiers & KeyModifiers.Shift) != 0, command = (modifiers & (KeyModifiers.Control | KeyModifiers.Super)) != 0;
        string before = edit.Text;
        switch (key)
        {
            case KeyCode.Backspace when !ReadOnly: edit.Delete(-1, command); break;
            case KeyCode.Delete when !ReadOnly: edit.Delete(1, command); break;
            case KeyCode.LeftArrow: edit.Move(-1, extend, command); break;
            case KeyCode.RightArrow: edit.Move(1, extend, command); break;
            case KeyCode.UpArrow: edit.MoveTo(MultiLine ? LineAway(-1) : 0, extend); break;
            case KeyCode.DownArrow: edit.MoveTo(MultiLine ? LineAway(1) : edit.Text.Length, extend); break;
            case KeyCode.Home: edit.MoveTo(0, extend); break;
            case KeyCode.End: edit.MoveTo(edit.Text.Length, extend); break;
            case KeyCode.A when command: edit.SelectAll(); break;
            // What is hidden on the screen does not leave through the clipboard.
            case KeyCode.C when command: if (edit.HasSelection && inputType != InputKind.Password) Clipboard.Text = edit.Selected; break;
            case KeyCode.X when command && !ReadOnly: if (edit.HasSelection && inputType != InputKind.Password) { Clipboard.Text = edit.Selected; edit.RemoveSelection(); } break;
            case KeyCode.V when command && !ReadOnly: Append(Clipboard.Text); return true;
            case KeyCode.Return or KeyCode.KeypadEnter:
                if (lineType == LineKind.MultiLineNewline) { if (!ReadOnly) Append("\n"); return true; }
                End(true);
                return false;
            case KeyCode.Escape:
                WasCanceled = true;
                DeactivateInputField();
                return false;
            default: return true;
        }
        UpdateLabel();
        if (before != edit.Text) TellChanged(edit.Text);
        return true;
    }

    /// <summary>Puts text in the selection's place, as far as it is allowed.</summary>
    protected virtual void Append(string typed)
    {
        string before = edit.Text;
        foreach (char c in typed.Replace("\r\n", "\n"))
        {
            char added = c == '\r' ? '\n' : c;
            if (added < ' ' && !(added is '\n' or '\t' && MultiLine)) continue;
            if (edit.HasSelection) edit.RemoveSelection();
            added = Check(edit.Text, edit.Caret, added);
            if (added == 0 || characterLimit > 0 && edit.Text.Length >= characterLimit) continue;
            edit.Insert(added.ToString());
        }
        if (edit.Text == before) return;
        UpdateLabel();
        TellChanged(edit.Text);
    }

    /// <summary>Checks one character against <see cref="CharacterValidation"/>; 0 refuses it.</summary>
    protected virtual char Validate(string text, int position, char added)
    {
        char before = position > 0 ? text[position - 1] : '\0', after = position < text.Length ? text[position] : '\0';
        switch (CharacterValidation)
        {
            case ValidationKind.None: return added;
            case ValidationKind.Integer or ValidationKind.Decimal:
                if (position == 0 && after == '-') return '\0';
                bool fits = char.IsAsciiDigit(added) || added == '-' && position == 0 || added == '.' && CharacterValidation == ValidationKind.Decimal && !text.Contains('.');
                return fits ? added : '\0';
            case ValidationKind.Alphanumeric: return char.IsAsciiLetterOrDigit(added) ? added : '\0';
            case ValidationKind.Name:
                if (char.IsLetter(added)) return before is '\0' or ' ' or '-' ? char.ToUpperInvariant(added) : before == '\'' ? added : char.ToLowerInvariant(added);
                if (added == '\'') return text.Contains('\'') || before is ' ' or '\'' || after is ' ' or '\'' ? '\0' : added;
                return added is ' ' or '-' && position > 0 && before is not (' ' or '\'' or '-') && after is not (' ' or '\'' or '-') ? added : '\0';
            default:
                if (char.IsAsciiLetterOrDigit(added)) return added;
                if (added == '@') return text.Contains('@') ? '\0' : added;
                if (added == '.') return before == '.' || after == '.' ? '\0' : added;
                return "!#$%&'*+-/=?^_`{|}~".Contains(added) ? added : '\0';
        }
    }

    protected internal override void EachLateFrame()
    {
        if (wantsFocus) Focus();
        if (IsFocused && caretGraphic != null) caretGraphic.Blink(IsCaretOn);
    }

    private bool IsCaretOn => CaretBlinkRate <= 0f || (Time.Unscaled - caretShownSince) * CaretBlinkRate % 1f < 0.5f;

    /// <summary>The text as it is seen, with what an input method composes at the caret.</summary>
    private string Display(out int caret)
    {
        string text = inputType == InputKind.Password ? new string(asterisk, edit.Text.Length) : edit.Text;
        shownComposition = IsFocused ? StageHost.Current.Input.CompositionText : "";
        caret = edit.Caret + shownComposition.Length;
        return shownComposition.Length == 0 ? text : text.Insert(edit.Caret, shownComposition);
    }

    private TextSettings Unbounded(TextGraphic label)
    {
        TextSettings settings = label.GetGenerationSettings(new(MultiLine ? label.RectNode!.Rect.Width : 0f, 0f));
        return settings with { Vertical = VerticalWrap.Overflow, Horizontal = MultiLine ? HorizontalWrap.Wrap : HorizontalWrap.Overflow, Anchor = TextAnchor.UpperLeft, Pivot = new(0f, 1f), RichText = false };
    }

    /// <summary>Shows the part of the text around the caret.</summary>
    protected virtual void UpdateLabel()
    {
        if (Label == null || !StageHost.IsRunning) return;
        string text = Display(out int caret);
        if (placeholder != null) placeholder.Enabled = text.Length == 0;
        Label.SupportRichText = false;
        Label.HorizontalOverflow = MultiLine ? HorizontalWrap.Wrap : HorizontalWrap.Overflow;
        caretShownSince = Time.Unscaled;
        if (Label.Font == null || text.Length == 0) { firstShown = 0; Label.TextValue = text; }
        else
        {
            measuring.Generate(text, Unbounded(Label));
            Vector2 room = Label.RectNode!.Rect.Size * Label.PixelsPerUnit;
            (firstShown, int end) = MultiLine ? Lines(caret, room.Y, text.Length) : Span(caret, room.X, text.Length);
            Label.TextValue = text[firstShown..end];
        }
        ShowCaret();
    }

    private (int First, int End) Span(int caret, float room, int length)
    {
        ReadOnlySpan<TextCharacter> at = measuring.Characters;
        if (!IsFocused) caret = 0; // a text that nobody edits shows its beginning
        int first = Math.Min(firstShown, caret);
        while (first < caret && at[caret].Cursor.X - at[first].Cursor.X > room) first++;
        // After deletions, fill the room from the left again.
        while (first > 0 && at[length].Cursor.X - at[first - 1].Cursor.X <= room) first--;
        int end = Math.Max(caret, first);
        while (end < length && at[end + 1].Cursor.X - at[first].Cursor.X <= room) end++;
        return (first, end);
    }

    private (int First, int End) Lines(int caret, float room, int length)
    {
        ReadOnlySpan<TextLine> lines = measuring.Lines;
        int line = LineOf(lines, caret), first = Math.Min(LineOf(lines, firstShown), line);
        while (first < line && lines[first].Top - lines[line].Top + lines[line].Height > room) first++;
        while (first > 0 && lines[first - 1].Top - lines[^1].Top + lines[^1].Height <= room) first--;
        int last = Math.Max(line, first);
        while (last + 1 < lines.Length && lines[first].Top - lines[last + 1].Top + lines[last + 1].Height <= room) last++;
        return (lines[first].FirstCharacter, last + 1 < lines.Length ? lines[last + 1].FirstCharacter : length);
    }

    private static int LineOf(ReadOnlySpan<TextLine> lines, int character)
    {
        int line = 0;
        while (line + 1 < lines.Length && lines[line + 1].FirstCharacter <= character) line++;
        return line;
    }

    private int LineAway(int direction)
    {
        if (Label == null || Label.Font == null || edit.Text.Length == 0) return 0;
        measuring.Generate(Display(out _), Unbounded(Label));
        int line = LineOf(measuring.Lines, edit.Caret) + direction;
        return line < 0 ? 0 : line >= measuring.Lines.Length ? edit.Text.Length : Nearest(measuring, line, measuring.Characters[edit.Caret].Cursor.X);
    }

    private static int Nearest(TextGenerator layout, int line, float x)
    {
        int first = layout.Lines[line].FirstCharacter, end = line + 1 < layout.Lines.Length ? layout.Lines[line + 1].FirstCharacter - 1 : layout.Characters.Length - 1;
        for (int i = first; i < end; i++) if (x < layout.Characters[i].Cursor.X + layout.Characters[i].Width * 0.5f) return i;
        return end;
    }

    /// <summary>The layout of what is shown.</summary>
    private TextGenerator Shown(TextGraphic label)
    {
        label.CachedTextGenerator.Generate(label.TextValue, label.GetGenerationSettings(label.RectNode!.Rect.Size));
        return label.CachedTextGenerator;
    }

    private int CharacterAt(PointerEventData eventData)
    {
        if (Label == null || Label.Font == null || Label.TextValue.Length == 0) return 0;
        if (!RectNodeUtility.ScreenPointToLocalPoint(Label.RectNode!, eventData.Position, eventData.PressEventCamera, out Vector2 local)) return edit.Caret;
        TextGenerator layout = Shown(Label);
        local *= Label.PixelsPerUnit;
        int line = 0;
        while (line + 1 < layout.Lines.Length && local.Y < layout.Lines[line].Top - layout.Lines[line].Height) line++;
        return firstShown + Nearest(layout, line, local.X);
    }

    private void ShowCaret()
    {
        if (!IsFocused) { if (caretGraphic != null) caretGraphic.Show([], default, default); return; }
        TextGraphic label = Label!;
        if (caretGraphic == null)
        {
            SceneObject o = new($"{Name} Input Caret", typeof(RectNode)) { Layer = Owner.Layer };
            o.Node.SetParent(label.Node.Parent, false);
            o.Node.SetAsFirstSibling();
            o.AddComponent<LayoutElement>().IgnoreLayout = true;
            caretGraphic = o.AddComponent<InputCaret>();
            caretGraphic.RaycastTarget = false;
        }
        RectNode own = caretGraphic.RectNode!, over = label.RectNode!;
        (own.AnchorMin, own.AnchorMax, own.Pivot, own.SizeDelta, own.AnchoredPosition) = (over.AnchorMin, over.AnchorMax, over.Pivot, over.SizeDelta, over.AnchoredPosition);
        if (label.Font == null) return;

        TextGenerator layout = Shown(label);
        float unit = 1f / label.PixelsPerUnit;
        int caret = Math.Clamp(edit.Caret + shownComposition.Length - firstShown, 0, layout.Characters.Length - 1);
        TextLine at = layout.Lines[LineOf(layout.Lines, caret)];
        float x = layout.Characters[caret].Cursor.X * unit;
        Rect bar = new(x, (at.Top - at.Height) * unit, CaretWidth, at.Height * unit);
        List<Rect> marked = [];
        if (edit.HasSelection && shownComposition.Length == 0)
            for (int line = 0; line < layout.Lines.Length; line++)
            {
                int first = layout.Lines[line].FirstCharacter, end = line + 1 < layout.Lines.Length ? layout.Lines[line + 1].FirstCharacter - 1 : layout.Characters.Length - 1;
                int from = Math.Max(first, edit.Start - firstShown), to = Math.Min(end, edit.End - firstShown);
                if (from >= to) continue;
                float left = layout.Characters[from].Cursor.X * unit, right = layout.Characters[to].Cursor.X * unit;
                marked.Add(new(left, (layout.Lines[line].Top - layout.Lines[line].Height) * unit, right - left, layout.Lines[line].Height * unit));
            }
        caretGraphic.Color = marked.Count > 0 ? SelectionColor : CustomCaretColor ? CaretColor : label.Color;
        caretGraphic.Show(marked, bar, IsCaretOn);
        // An input method opens its list beside the caret.
        Camera? camera = label.Canvas is var canvas && canvas != null && canvas.RootCanvas.RenderMode != CanvasRenderMode.Overlay ? canvas.RootCanvas.WorldCamera : null;
        Vector2 low = RectNodeUtility.WorldToScreenPoint(camera, over.TransformPoint(bar.Min)), high = RectNodeUtility.WorldToScreenPoint(camera, over.TransformPoint(bar.Max));
        StageHost.Current.Input.TextArea = Rect.MinMax(low.X, low.Y, high.X, high.Y);
    }

    public virtual void MeasureHorizontal() { }
    public virtual void MeasureVertical() { }
    public virtual float MinWidth => 0f;
    public virtual float MinHeight => 0f;
    public virtual float FlexibleWidth => -1f;
    public virtual float FlexibleHeight => -1f;
    public virtual int LayoutPriority => 1;
    public virtual float PreferredWidth => Label == null ? 0f : measuring.PreferredWidth(edit.Text, Unbounded(Label)) / Label.PixelsPerUnit;
    public virtual float PreferredHeight => Label == null ? 0f : measuring.PreferredHeight(edit.Text, Unbounded(Label)) / Label.PixelsPerUnit;
}

/// <summary>The caret of a text field, or its selection.</summary>
internal sealed class InputCaret : MaskableGraphic
{
    private List<Rect> marked = [];
    private Rect bar;
    private bool isOn;

    public void Show(List<Rect> selection, Rect caret, bool on) { (marked, bar, isOn) = (selection, caret, on); SetVerticesDirty(); }
    public void Blink(bool on) { if (isOn == on) return; isOn = on; if (marked.Count == 0) SetVerticesDirty(); }

    protected override void OnPopulateMesh(UiMesh mesh)
    {
        foreach (Rect rect in marked) mesh.AddQuad(rect.Min, rect.Max, Color, Vector2.Zero, Vector2.One);
        if (marked.Count == 0 && isOn) mesh.AddQuad(bar.Min, bar.Max, Color, Vector2.Zero, Vector2.One);
    }
}
