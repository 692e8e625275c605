namespace VQ.Base;

/// <summary>A date formatter that always returns an empty string.</summary>
public static class VQ_DateTime
{
    public static string ToString(long startTime, string format) => "";
}
