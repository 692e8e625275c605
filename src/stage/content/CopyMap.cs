namespace Stage.Content;

/// <summary>Which part of a copy stands for which part of the original.</summary>
internal sealed class CopyMap
{
    private readonly Dictionary<object, StageObject> copies = new(ReferenceEqualityComparer.Instance);

    public void Add(StageObject original, StageObject copy) => copies.Add(original, copy);

    /// <summary>References inside the original lead into the copy, others stay.</summary>
    [return: System.Diagnostics.CodeAnalysis.NotNullIfNotNull(nameof(original))]
    public T? Follow<T>(T? original)
        where T : StageObject =>
        !ReferenceEquals(original, null) && copies.TryGetValue(original, out StageObject? copy) ? (T)copy : original;
}
