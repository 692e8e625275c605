namespace Stage.Graphics;

/// <summary>The global shader values and keywords of a host.</summary>
internal sealed class GlobalValues
{
    public ShaderValues Values { get; } = new();

    /// <summary>The enabled keywords. Change them only through <see cref="Switch"/>.</summary>
    public HashSet<string> Keywords { get; } = [];
    public int KeywordVersion { get; private set; }

    public bool Has(string keyword) => Keywords.Contains(keyword);

    public void Switch(string keyword, bool on)
    {
        if (on ? Keywords.Add(keyword) : Keywords.Remove(keyword))
            KeywordVersion++;
    }
}
