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
    private string words = "";
    private Routine? reveal;

    /// <summary>What an unfinished reveal displayed last, or null if there is none.</summary>
    private string? partialText;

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
        StopRoutine(reveal);
        if (mText.TextValue != partialText)
            words = mText.TextValue;
        if (words.Length == 0)
            OnFinish();
        else
            reveal = StartRoutine(Reveal());
    }

    private IEnumerator Reveal()
    {
        float elapsed = 0f;
        for (int count = 0; count < words.Length && mText != null; )
        {
            elapsed += Time.Delta;
            count = (int)Math.Clamp(MathF.Round(elapsed * charsPerSecond), 0f, words.Length);
            bool splitsSurrogatePair = count > 0 && count < words.Length && char.IsHighSurrogate(words[count - 1]);
            mText.TextValue = words[..(splitsSurrogatePair ? count - 1 : count)];
            partialText = mText.TextValue;
            yield return null;
        }
        OnFinish();
    }

    private void OnFinish()
    {
        reveal = null;
        partialText = null;
        if (mText != null)
            mText.TextValue = words;
        myEvent?.Invoke();
    }
}
