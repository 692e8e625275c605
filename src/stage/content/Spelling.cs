namespace Stage.Content;

/// <summary>Guesses which name an author meant.</summary>
public static class Spelling
{
    /// <summary>Returns the sentence that proposes the closest known name, or null if none is close.</summary>
    public static string? Suggest(string written, IEnumerable<string> known)
    {
        int mostEdits = written.Length < 6 ? 1 : 2;
        string? closest = known
            .Where(name => name != written && Math.Abs(name.Length - written.Length) <= mostEdits)
            .Select(name => (Name: name, Edits: EditDistance(written.ToLowerInvariant(), name.ToLowerInvariant())))
            .Where(candidate => candidate.Edits <= mostEdits)
            .OrderBy(candidate => candidate.Edits)
            .Select(candidate => candidate.Name)
            .FirstOrDefault();
        return closest is null ? null : $" Is it \"{closest}\"?";
    }

    /// <summary>The Levenshtein distance, computed one row at a time.</summary>
    private static int EditDistance(string from, string to)
    {
        int[] row = [.. Enumerable.Range(0, to.Length + 1)];
        foreach (char letter in from)
        {
            int diagonal = row[0]++;
            for (int i = 1; i < row.Length; i++)
            {
                int replaced = diagonal + (letter == to[i - 1] ? 0 : 1);
                diagonal = row[i];
                row[i] = Math.Min(replaced, Math.Min(row[i], row[i - 1]) + 1);
            }
        }
        return row[^1];
    }
}
