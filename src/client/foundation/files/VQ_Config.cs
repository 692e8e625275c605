namespace VQ.IO;

/// <summary>
/// Settings from an ini file, looked up as "Section@Key". All values are strings, which callers convert.
/// </summary>
public class VQ_Config : VQ_Singleton<VQ_Config>
{
    private readonly Dictionary<string, Dictionary<string, string>> _Ini = [];

    public void LoadConfigINI(TextAsset config) => LoadConfigINI(config.Bytes);

    /// <summary>
    /// Replaces all settings. The first invalid line throws, and the lines before it are kept. The exception gives the
    /// line's number but not its text, which may contain a secret.
    /// </summary>
    public void LoadConfigINI(byte[] config)
    {
        _Ini.Clear();
        Dictionary<string, string>? section = null;
        using StreamReader reader = new(new MemoryStream(config));
        for (int number = 1; reader.ReadLine() is { } raw; number++)
        {
            string line = raw.Trim();
            if (line.Length == 0 || line[0] == '#')
                continue;
            if (line[0] == '[' && line[^1] == ']')
            {
                string name = line[1..^1];
                if (!_Ini.TryGetValue(name, out section))
                    _Ini.Add(name, section = []);
                continue;
            }
            if (section is null)
                throw new FormatException($"Line {number} stands before any section.");
            if (line.Split('=', 2) is not [var key, var value])
                throw new FormatException($"Line {number} has no \"=\".");
            if (!section.TryAdd(key.Replace(" ", ""), value.TrimStart(' ')))
                throw new FormatException($"Line {number} repeats a key.");
        }
    }

    public string? this[string key] => GetValue(key);

    /// <summary>
    /// Returns null if the section or key is missing, and "" if the name does not contain exactly one "@".
    /// </summary>
    public string? GetValue(string key) => key.Split('@') is [var section, var name] ? GetValue(section, name) : "";

    public string? GetValue(string section, string key) => _Ini.GetValueOrDefault(section)?.GetValueOrDefault(key);

    public bool ContainsSection(string section) => _Ini.ContainsKey(section);
}
