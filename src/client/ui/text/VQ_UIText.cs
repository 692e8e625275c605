using System.Globalization;
using Stage.Events;
using Stage.UI;
using VQ.Manager;

namespace VQ.UI;

/// <summary>
/// Text of the game's own screens: in the player's language, with several looks, and with an ellipsis or a marquee
/// where it does not fit.
/// </summary>
public partial class VQ_UIText : Text, IMultipleState
{
    public class TextChangeEvent : StageEvent;

    private const string NO_BREAKING_SPACE = "\u00A0";
    private const string ellipsis = "...";

    private readonly TextGenerator generator = new();
    private bool isCreated;
    private int _ShowTableID = -1;
    private string _ShowTableName = "";
    private object?[]? _Args;
    private VQ_UIScrollText? _scrollText;

    [Authored]
    private bool m_noBreakingSpace = false;

    /// <summary>Is built anew with each change, instead of once before the frame is drawn.</summary>
    public bool IsDynamic { get; set; }

    /// <summary>Cuts what does not fit, and ends it with "...".</summary>
    public bool ShowEllipsis { get; set; }

    /// <summary>Lets what does not fit run through. The text itself is empty meanwhile.</summary>
    public bool ScrollText { get; set; }

    /// <summary>The text was set, to whatever.</summary>
    public TextChangeEvent? onTextChanged { get; set; } = new();

    [NotAuthored]
    public int DefaultFontSize { get; set; }

    [NotAuthored]
    public string text
    {
        get => TextValue;
        set => TextValue = value;
    }

    public override string TextValue
    {
        get => base.TextValue;
        set
        {
            // What content brings is fitted in when the text comes to life, with its font and its place.
            if (!isCreated)
                base.TextValue = value;
            else if (ShowEllipsis)
                SetTextWithEllipsis(value);
            else
                CheckScrollText(value);
            onTextChanged?.Invoke();
        }
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        isCreated = true;
        if (m_noBreakingSpace)
            OpenNoBreakingSpaceMode();
        InitStateData();
        ResetState();
        if (Font != null)
        {
            DefaultFontSize = FontSize;
            TakeDefaultFont();
        }
        SetTextWithEllipsis(TextValue);
    }

    protected override void WhenStarted()
    {
        base.WhenStarted();
        if (!ShowEllipsis && ScrollText && TextValue.Length > 0)
            CheckScrollText(TextValue);
    }

    protected override void WhenDestroyed()
    {
        base.WhenDestroyed();
        Util.CallI18N_RemoveListener(GetHashCode());
    }

    public override void SetVerticesDirty()
    {
        if (!IsDynamic)
            base.SetVerticesDirty();
        else if (IsActive())
            UpdateGeometry();
    }

    /// <summary>
    /// The text of this number in the player's language. The text component remembers what it asked for last.
    /// </summary>
    public string GetLocalizationText(string tableName, int id, bool forceRefresh)
    {
        (_ShowTableID, _ShowTableName) = (id, tableName);
        return id == -1 ? "" : VQ_i18nCacheManager.GetInstance().Get(tableName, id, forceRefresh);
    }

    /// <summary>A format that fails is logged, and the old text stays.</summary>
    public void Format(string format, params object?[] args)
    {
        try
        {
            text = string.Format(CultureInfo.InvariantCulture, format, args);
        }
        catch (Exception error)
        {
            if (string.IsNullOrEmpty(format))
                DebugLog.Exception(error, this);
            else
                DebugLog.Error($"{format} {error}");
        }
    }

    public void FormatLua(string localizedTableName, int tableID, params object?[] args) =>
        FormatLuaForce(false, localizedTableName, tableID, args);

    public void FormatLuaForce(bool forceRefresh, string localizedTableName, int tableID, params object?[]? args)
    {
        string localized = "";
        _Args = args;
        try
        {
            localized = GetLocalizationText(localizedTableName, tableID, forceRefresh);
            text = args is { Length: > 0 } ? Util.CallI18N_Format(localized, args) ?? "" : localized;
        }
        catch (Exception error)
        {
            DebugLog.Error($"{localized} {error} =============>\n");
        }
    }

    /// <summary>Shows a localised text again, in the language that is set now.</summary>
    public void OnChangeText()
    {
        if (_ShowTableID <= 0 || string.IsNullOrEmpty(_ShowTableName))
            return;
        if (_Args is { Length: > 0 })
            FormatLuaForce(true, _ShowTableName, _ShowTableID, _Args);
        else
            text = GetLocalizationText(_ShowTableName, _ShowTableID, true);
    }

    public void SetTextWithEllipsis(string value)
    {
        if (ShowEllipsis)
            base.TextValue = EllipsisStart(value) is { } start ? value[..start] + ellipsis : value;
    }

    public bool IsOverflow(string value) => EllipsisStart(value) is not null;

    /// <summary>
    /// Where the ellipsis has to begin for the text to fit; none when it fits whole, or when there is no room even for
    /// that.
    /// </summary>
    private int? EllipsisStart(string? value)
    {
        if (string.IsNullOrEmpty(value) || Font == null)
            return null;
        TextSettings settings = GetGenerationSettings(RectNode!.Rect.Size);
        int visible = Visible(value);
        if (visible >= value.Length)
            return null;
        float needed = Width(ellipsis);
        for (int start = visible; start >= 0; start--)
        {
            bool splitsCharacter = start > 0 && char.IsHighSurrogate(value[start - 1]);
            if (splitsCharacter || Width(value[start..(visible + 1)]) < needed)
                continue;
            // Wrapping moves whole words, so the room that was made is tried out.
            if (Visible(value[..start] + ellipsis) == start + ellipsis.Length)
                return start;
        }
        return null;

        float Width(string part) => generator.PreferredWidth(part, settings);

        int Visible(string whole)
        {
            generator.Generate(whole, settings);
            return generator.VisibleCharacters;
        }
    }

    private VQ_UIScrollText? Marquee =>
        _scrollText != null ? _scrollText : _scrollText = GetComponent<VQ_UIScrollText>();

    /// <summary>Shows a text: as it is, or through a marquee when one is wanted and it does not fit.</summary>
    public void CheckScrollText(string value)
    {
        if (ScrollText)
        {
            if (Marquee is var old && old != null && old.text != value)
                old.Remove();
            if (Marquee == null && IsOverflow(value))
                _scrollText = VQ_UIScrollText.CreateScrollText(Node);
        }
        Present(value);
    }

    private void Present(string value)
    {
        VQ_UIScrollText? marquee = Marquee;
        base.TextValue = marquee == null ? value : "";
        if (marquee != null)
            marquee.text = value;
    }

    public void OpenScrollText()
    {
        if (Marquee is var marquee && marquee != null)
        {
            marquee.StartScroll();
            return;
        }
        _scrollText = VQ_UIScrollText.CreateScrollText(Node);
        Present(TextValue);
    }

    public void StopScrollText()
    {
        if (Marquee is var marquee && marquee != null)
            marquee.StopScroll();
    }

    /// <summary>From now on lines do not break at spaces.</summary>
    public void OpenNoBreakingSpaceMode()
    {
        CloseNoBreakingSpaceMode();
        AddDirtyVerticesListener(ChangeNoBreakingSpace);
        m_noBreakingSpace = true;
        ChangeNoBreakingSpace();
    }

    public void CloseNoBreakingSpaceMode()
    {
        RemoveDirtyVerticesListener(ChangeNoBreakingSpace);
        m_noBreakingSpace = false;
    }

    public void ChangeNoBreakingSpace()
    {
        if (text.Contains(' '))
            text = text.Replace(" ", NO_BREAKING_SPACE);
    }

    public void OnInspectorGUIRefresh() => SetTextWithEllipsis(text);

    public void CheckOverflow() { }
}
