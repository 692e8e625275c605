namespace Phone;

/// <summary>An error that the Java side raises. It reaches the caller of that very call.</summary>
public sealed class JavaError(string message) : Exception(message);
