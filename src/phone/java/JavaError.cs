namespace Phone;

/// <summary>An exception thrown by the Java side. It propagates to the caller.</summary>
public sealed class JavaError(string message) : Exception(message);
