using VQ.Words;

/// <summary>
/// The word filter for scripts and for checks of data tables. It loads the word list on its first use.
/// </summary>
public static partial class BadWordHelper
{
    [PerHost]
    private static BadWordSearcher searcher
    {
        get => field ??= LoadSearcher();
        set;
    }

    private static BadWordSearcher LoadSearcher()
    {
        BadWordSearcher made = new();
        made.OnInit();
        return made;
    }

    /// <param name="replace">The masked text, or "" when nothing was found.</param>
    public static bool OnInput(string str, out string replace)
    {
        bool found = searcher.ContainsAny(str);
        replace = found ? searcher.Replace(str, '*') : "";
        return found;
    }

    /// <summary>Logs a field of a data table that holds a forbidden word.</summary>
    public static void OnInput(string configName, string configIndex, string fieldName, string field)
    {
        if (OnInput(field, out string masked))
            DebugLog.Error($"{configName}[{configIndex}].{fieldName}\t{field}\t=>\t{masked}");
    }
}
