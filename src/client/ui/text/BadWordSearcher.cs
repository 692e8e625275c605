using VQ.Manager;

namespace VQ.Words;

/// <summary>Finds forbidden words in one pass over a text. Without the data asset "BadWord" it finds none.</summary>
public class BadWordSearcher(BadWordAssetObject? dataSet = null)
{
    public void OnInit()
    {
        // Loaded in this way, the table survives when the resource manager is cleared.
        BadWordAssetObject? loaded = VQ_ResourceManager.LoadAssetData<BadWordAssetObject>("BadWord");
        if (loaded != null)
            dataSet = loaded;
    }

    /// <summary>Tests for a forbidden word. The text is converted to lower case first.</summary>
    public bool ContainsAny(string text) => Ends(text.ToLowerInvariant()).Any();

    /// <summary>Masks every forbidden word. The text is converted to lower case for matching.</summary>
    public string Replace(string text, char replaceChar)
    {
        char[] masked = text.ToCharArray();
        foreach (var (last, words) in Ends(text.ToLowerInvariant()))
        {
            int length = dataSet!.Keywords[words[0]].Length;
            masked.AsSpan(last + 1 - length, length).Fill(replaceChar);
        }
        return new string(masked);
    }

    /// <summary>Returns the first forbidden word, matching case-sensitively, or null.</summary>
    public string? FindFirst(string text) => Ends(text).Select(end => dataSet!.Keywords[end.Words[0]]).FirstOrDefault();

    public List<string> FindAll(string text) =>
        [.. Ends(text).SelectMany(end => end.Words).Select(word => dataSet!.Keywords[word])];

    /// <summary>
    /// Yields the end index and words of each match. There are no failure links: after a mismatch the search restarts
    /// at the root, so a word that begins inside a partial match can be missed.
    /// </summary>
    private IEnumerable<(int Last, int[] Words)> Ends(string text)
    {
        if (dataSet == null)
            yield break;
        for (int i = 0, node = 0; i < text.Length; i++)
        {
            int code = text[i] < dataSet.Dict.Length ? dataSet.Dict[text[i]] & 0xFFFF : 0;
            node = code == 0 ? 0 : Child(node, code) ?? Child(0, code) ?? 0;
            if (node != 0 && dataSet.Check[node] > 0)
                yield return (i, dataSet.Guides[dataSet.Check[node]].guides);
        }
    }

    private int? Child(int node, int code)
    {
        int child = dataSet!.Next[node] + code;
        return child >= 0 && child < dataSet.Keys.Length && dataSet.Keys[child] == code ? child : null;
    }
}
