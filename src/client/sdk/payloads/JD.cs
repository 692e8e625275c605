using System.Reflection;

namespace VQ.SDK;

/// <summary>Serializes a plain record as JSON with one key per public field.</summary>
public class JD<T>
    where T : class, new()
{
    public T Data = new();

    public JD() { }

    public JD(JD<T> source) => CloneFrom(source);

    public JD(T source) => CloneFrom(source);

    public JD(string? json) => CloneFrom(json);

    /// <summary>An empty text resets the record. A text that does not match the record throws.</summary>
    public void CloneFrom(string? json)
    {
        if (string.IsNullOrEmpty(json))
        {
            Data = new T();
            return;
        }
        SDKLogger.InfoName(typeof(T).Name, Secrets.UnlessRecord(json));
        Data = JsonFields.Read<T>(json);
    }

    public void CloneFrom(JD<T> source) => Data = source.Data;

    public void CloneFrom(T source) => Data = source;

    public string Json => JsonFields.Write(Data);

    public Dictionary<string, object?> Dict =>
        typeof(T)
            .GetFields(BindingFlags.Instance | BindingFlags.Public)
            .ToDictionary(member => member.Name, member => member.GetValue(Data));

    public void LogInfo() => SDKLogger.InfoName(typeof(T).Name, Json);
}
