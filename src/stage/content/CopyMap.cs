namespace Stage.Content;

/// <summary>Maps the objects and components of an original to those of its clone.</summary>
internal sealed class CopyMap
{
    private readonly Dictionary<object, StageObject> copies = new(ReferenceEqualityComparer.Instance);

    public void Add(StageObject original, StageObject copy) => copies.Add(original, copy);

    /// <summary>Returns the clone of an object within the original. Any other object is returned unchanged.</summary>
    [return: System.Diagnostics.CodeAnalysis.NotNullIfNotNull(nameof(original))]
    public T? Remap<T>(T? original)
        where T : StageObject =>
        !ReferenceEquals(original, null) && copies.TryGetValue(original, out StageObject? copy) ? (T)copy : original;
}
