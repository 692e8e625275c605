using System.Globalization;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Stage;

/// <summary>
/// The player's stored settings: integers, floats and texts by key. A value can only be read as the type it was set
/// with. Changes are written atomically at the end of each frame, or by <see cref="Save"/>. All members are
/// thread-safe.
/// </summary>
public sealed class SettingsStore
{
    private static readonly JsonSerializerOptions Format = new()
    {
        WriteIndented = true,
        NumberHandling = JsonNumberHandling.AllowNamedFloatingPointLiterals,
        DefaultIgnoreCondition = JsonIgnoreCondition.WhenWritingNull,
    };

    /// <summary>How long the frames wait after a failed write before they try again.</summary>
    private const int RetryMilliseconds = 5000;

    private readonly Dictionary<string, object> values = [];
    private readonly Lock gate = new();
    private bool changed;
    private long retryAt = long.MinValue;

    public SettingsStore(string file)
    {
        File = file;
        if (!System.IO.File.Exists(file))
            return;
        try
        {
            Read();
        }
        catch (Exception error) when (error is JsonException or IOException or UnauthorizedAccessException)
        {
            DebugLog.Error($"The stored settings cannot be read and start empty: {error.Message}");
            KeepAside();
        }
    }

    public string File { get; }

    public bool Has(string key)
    {
        lock (gate)
            return values.ContainsKey(key);
    }

    public int GetInt(string key, int fallback = 0) => Get(key, fallback);

    public float GetFloat(string key, float fallback = 0f) => Get(key, fallback);

    public string GetString(string key, string fallback = "") => Get(key, fallback);

    public void SetInt(string key, int value) => Set(key, value);

    public void SetFloat(string key, float value) => Set(key, value);

    public void SetString(string key, string value) => Set(key, value ?? "");

    /// <summary>Sets an untyped value from the command line. It can be read as any type that it parses as.</summary>
    public void SetWritten(string key, string text) => Set(key, new Written(text));

    public void Delete(string key)
    {
        lock (gate)
            changed |= values.Remove(key);
    }

    public void DeleteAll()
    {
        lock (gate)
        {
            changed |= values.Count > 0;
            values.Clear();
        }
    }

    /// <summary>Called at the end of each frame. On a full disk it does not try every frame.</summary>
    internal void SaveWithFrame()
    {
        if (Environment.TickCount64 >= retryAt)
            Save();
    }

    /// <summary>Writes the file if it lacks a change. After a failure the changes remain for the next save.</summary>
    public void Save()
    {
        lock (gate)
        {
            if (!changed)
                return;
            Stored stored = new(
                Of<int>(),
                Of<float>(),
                Of<string>(),
                Of<Written>() is { Count: > 0 } written ? written : null
            );
            try
            {
                WholeFile.Write(File, JsonSerializer.SerializeToUtf8Bytes(stored, Format));
                changed = false;
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                retryAt = Environment.TickCount64 + RetryMilliseconds;
                DebugLog.Exception(error);
            }
        }
    }

    /// <summary>The next save would replace what somebody may still mend.</summary>
    private void KeepAside()
    {
        try
        {
            System.IO.File.Move(File, File + ".damaged", true);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            DebugLog.Exception(error);
        }
    }

    private void Read()
    {
        if (
            JsonSerializer.Deserialize<Stored>(System.IO.File.ReadAllBytes(File), Format)
            is not
            ({ } integers, { } floats, { } texts, var written)
        )
            throw new JsonException("The file holds no settings.");
        foreach (var (key, value) in integers)
            values[key] = value;
        foreach (var (key, value) in floats)
            values[key] = value;
        foreach (var (key, value) in texts)
            values[key] = value ?? "";
        foreach (var (key, value) in written ?? [])
            values[key] = value;
    }

    private T Get<T>(string key, T fallback)
        where T : IParsable<T>
    {
        lock (gate)
            return values.GetValueOrDefault(key) switch
            {
                T wanted => wanted,
                Written written when T.TryParse(written.Text, CultureInfo.InvariantCulture, out T? spelled) => spelled,
                _ => fallback,
            };
    }

    private void Set(string key, object value)
    {
        lock (gate)
        {
            changed |= !value.Equals(values.GetValueOrDefault(key));
            values[key] = value;
        }
    }

    private Dictionary<string, T> Of<T>() => values.Where(v => v.Value is T).ToDictionary(v => v.Key, v => (T)v.Value);

    private readonly record struct Written(string Text);

    private sealed record Stored(
        Dictionary<string, int>? Integers,
        Dictionary<string, float>? Floats,
        Dictionary<string, string>? Texts,
        Dictionary<string, Written>? Written
    );
}
