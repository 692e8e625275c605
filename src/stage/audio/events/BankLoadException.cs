namespace StageAudio;

public enum BankLoadResult
{
    Ok,
    AlreadyLoaded,
    Unreadable,
    Damaged,
}

/// <summary>A bank file could not be read, or is not an intact bank.</summary>
public sealed class BankLoadException(string path, BankLoadResult result)
    : Exception($"The bank {path} could not be loaded: {result}.")
{
    public BankLoadResult Result => result;
}
