namespace VQ.Base;

/// <summary>Writes nothing.</summary>
public static class VQ_DateTime
{
    public static string ToString(long startTime, string format) => "";
}
