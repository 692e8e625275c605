using System.Collections;
using Stage.Events;
using Stage.UI;

namespace VQ.UI;

/// <summary>
/// Reveals the text on its object character by character. Rich-text tags are typed out like other text.
/// </summary>
public class TypewriterEffect : ScriptComponent
{
    private Text? mText;
    private Routine? reveal;

    /// <summary>Raised once for each reveal that completes.</summary>
    public StageEvent? myEvent { get; set; } = new();
    public int charsPerSecond { get; set; }

    protected override void WhenCreated()
    {
        myEvent ??= new();
        charsPerSecond = Math.Max(1, charsPerSecond);
        mText = GetComponent<Text>();
    }

    /// <summary>
    /// Starts revealing the current text. During a reveal it starts over, with the new text if one was set.
    /// </summary>
    public void StartShow()
    {
        if (mText == null)
            mText = GetComponent<Text>();
        if (mText == null)
            throw new InvalidOperationException($"{Name} has no text component to reveal.");
        StopRoutine(reveal); // shows the whole text again, unless a new one was set
        string whole = mText switch
        {
            AdvancedText rich => rich.Markup,
            VQ_UIText localized => localized.WholeText,
            _ => mText.TextValue,
        };
        if (whole.Length == 0)
            OnFinish(whole);
        else
            reveal = StartRoutine(Reveal(whole));
    }

    private IEnumerator Reveal(string whole)
    {
        string words = mText!.TextValue; // without the markup of links and sprites, and with an ellipsis
        string partialText = words;
        try
        {
            float elapsed = 0f;
            for (int count = 0; count < words.Length && mText != null; )
            {
                elapsed += Time.Delta;
                count = (int)Math.Clamp(MathF.Round(elapsed * charsPerSecond), 0f, words.Length);
                bool splitsSurrogatePair = count > 0 && count < words.Length && char.IsHighSurrogate(words[count - 1]);
                Show(count == words.Length ? whole : words[..(splitsSurrogatePair ? count - 1 : count)]);
                partialText = mText.TextValue;
                yield return null;
            }
        }
        finally
        {
            // The routine also ends when its object is hidden, and nobody completes the text after that.
            if (mText != null && partialText != words && mText.TextValue == partialText)
                Show(whole);
        }
        OnFinish(whole);
    }

    /// <summary>A text from a language table must still follow the language afterwards.</summary>
    private void Show(string value)
    {
        if (mText is VQ_UIText localized)
            localized.SetText(value);
        else
            mText!.TextValue = value;
    }

    private void OnFinish(string whole)
    {
        reveal = null;
        if (mText != null)
            Show(whole);
        myEvent?.Invoke();
    }
}
