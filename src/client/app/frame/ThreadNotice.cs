namespace AppFrame;

/// <summary>What the <see cref="ThreadManager"/> reports about a job.</summary>
/// <param name="Name">One of the manager's five notice names.</param>
/// <param name="Text">The reason after a failure, and otherwise the job's target.</param>
/// <param name="Bytes">With a progress notice, how much of the file has arrived in all.</param>
public readonly record struct ThreadNotice(string Name, string Text, long Bytes = 0);
