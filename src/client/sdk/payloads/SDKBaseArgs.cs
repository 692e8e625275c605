using System.Globalization;
using System.Runtime.CompilerServices;

namespace VQ.SDK;

/// <summary>
/// A JSON object with typed properties, one per key. Reading a key that is missing stores its default.
/// </summary>
public class SDKBaseArgs : EventArgs
{
    protected readonly OrderedDictionary<string, object?> m_Data = [];

    public SDKBaseArgs() { }

    public SDKBaseArgs(string? jsonStr) => SetJson(jsonStr);

    /// <summary>Returns the underlying dictionary, not a copy.</summary>
    public virtual IDictionary<string, object?> GetDict() => m_Data;

    public virtual string GetJson() => JsonText.Write(m_Data);

    /// <summary>
    /// Copies every key that has a value and keeps the others. A text that is not a JSON object is an error and changes
    /// nothing.
    /// </summary>
    public virtual void SetJson(string? jsonStr)
    {
        if (string.IsNullOrEmpty(jsonStr))
            return;
        SDKLogger.Info(this, Secrets.UnlessRecord(jsonStr));
        foreach (var (key, value) in JsonText.ReadObject(jsonStr))
            if (value is not null)
                m_Data[key] = value;
    }

    public void Clear() => m_Data.Clear();

    /// <summary>
    /// Converts between strings and numbers as the type requires. A value that cannot be converted is an error and is
    /// left unchanged.
    /// </summary>
    public T GetData<T>(string key)
    {
        object? value = m_Data.GetValueOrDefault(key);
        if (value is not T)
            m_Data[key] = value = Convert<T>(value);
        return (T)value!;
    }

    private static object? Convert<T>(object? value)
    {
        Type type = typeof(T);
        if (type == typeof(string))
            return TextOf(value);
        if (value is null)
            return default(T);
        if (type == typeof(int))
            return int.TryParse(TextOf(value), NumberStyles.Integer, CultureInfo.InvariantCulture, out int i)
                ? i
                : value;
        if (type == typeof(long))
            return long.TryParse(TextOf(value), NumberStyles.Integer, CultureInfo.InvariantCulture, out long l)
                ? l
                : value;
        if (type == typeof(double))
            return double.TryParse(TextOf(value), NumberStyles.Float, CultureInfo.InvariantCulture, out double d)
                ? d
                : value;
        return default(T);
    }

    private static string TextOf(object? value) =>
        value is null or string or IConvertible
            ? System.Convert.ToString(value, CultureInfo.InvariantCulture) ?? ""
            : JsonText.Write(value);

    public void SetData(string key, object? value) => m_Data[key] = value;

    public void LogInfo() => SDKLogger.Info(this, GetJson());

    private protected T Get<T>([CallerMemberName] string key = "") => GetData<T>(key);

    private protected void Set(object? value, [CallerMemberName] string key = "") => SetData(key, value);
}
