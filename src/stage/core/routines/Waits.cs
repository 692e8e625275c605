namespace Stage;

/// <summary>Waits for some seconds of scaled game time.</summary>
public sealed record WaitForSeconds(float Seconds);

/// <summary>Waits for some seconds of real time.</summary>
public sealed record WaitForRealSeconds(float Seconds);

/// <summary>Waits until this frame is drawn.</summary>
public sealed record WaitForEndOfFrame;

/// <summary>Waits for the end of the next fixed step.</summary>
public sealed record WaitForFixedStep;

/// <summary>Waits while the predicate returns true, polling it once a frame.</summary>
public sealed record WaitWhile(Func<bool> Test);
