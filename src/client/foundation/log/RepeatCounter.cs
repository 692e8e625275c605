namespace VQEngine.Logger;

/// <summary>
/// Counts how often each text came, for whoever passes on errors: one that repeats every frame is told in full once,
/// and after that as a count, at 10, 100, 1000 times and so on.
/// </summary>
public sealed class RepeatCounter
{
    /// <summary>Texts that all differ, as with a frame number in them, must not fill the memory.</summary>
    private const int MostRemembered = 1000;

    private readonly Dictionary<string, int> counts = [];

    /// <summary>Returns how often the text has come if that is to be told now, and otherwise 0.</summary>
    public int Add(string text)
    {
        if (counts.Count == MostRemembered)
            counts.Clear();
        int count = counts[text] = counts.GetValueOrDefault(text) + 1;
        return double.IsInteger(Math.Log10(count)) ? count : 0;
    }
}
