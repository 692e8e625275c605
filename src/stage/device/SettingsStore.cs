using System.Text.Json;
using System.Text.Json.Serialization;

namespace Stage;

/// <summary>The player's stored settings: integers, floats and texts by key, in a file that a kill at any moment leaves whole.
/// Changes are written at the end of each frame, or when <see cref="Save"/> is called.</summary>
public sealed class SettingsStore
{
    private static readonly JsonSerializerOptions Format = new() { WriteIndented = true, NumberHandling = JsonNumberHandling.AllowNamedFloatingPointLiterals };
    private readonly Dictionary<string, object> values = [];
    private bool changed;

    public SettingsStore(string file)
    {
        File = file;
        if (!System.IO.File.Exists(file)) return;
        try
        {
            var stored = JsonSerializer.Deserialize<Stored>(System.IO.File.ReadAllBytes(file), Format)!;
            foreach (var (key, value) in stored.Integers) values[key] = value;
            foreach (var (key, value) in stored.Floats) values[key] = value;
            foreach (var (key, value) in stored.Texts) values[key] = value;
        }
        catch (Exception error) when (error is JsonException or IOException or NullReferenceException)
        {
            DebugLog.Error($"The stored settings cannot be read and start empty: {error.Message}");
        }
    }

    public string File { get; }
    public bool Has(string key) => values.ContainsKey(key);
    public int GetInt(string key, int fallback = 0) => Get(key, fallback);
    public float GetFloat(string key, float fallback = 0f) => Get(key, fallback);
    public string GetString(string key, string fallback = "") => Get(key, fallback);
    public void SetInt(string key, int value) => Set(key, value);
    public void SetFloat(string key, float value) => Set(key, value);
    public void SetString(string key, string value) => Set(key, value ?? "");
    public void Delete(string key) => changed |= values.Remove(key);
    public void DeleteAll() { changed |= values.Count > 0; values.Clear(); }

    /// <summary>Writes what changed since the last time; without a change it costs nothing.</summary>
    public void Save()
    {
        if (!changed) return;
        changed = false;
        try { WholeFile.Write(File, JsonSerializer.SerializeToUtf8Bytes(new Stored(Of<int>(), Of<float>(), Of<string>()), Format)); }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException) { DebugLog.Exception(error); }
    }

    private T Get<T>(string key, T fallback) => values.TryGetValue(key, out var value) && value is T wanted ? wanted : fallback;

    private void Set(string key, object value)
    {
        if (values.TryGetValue(key, out var old) && old.Equals(value)) return;
        values[key] = value;
        changed = true;
    }

    private Dictionary<string, T> Of<T>() => values.Where(v => v.Value is T).ToDictionary(v => v.Key, v => (T)v.Value);

    private sealed record Stored(Dictionary<string, int> Integers, Dictionary<string, float> Floats, Dictionary<string, string> Texts);
}
