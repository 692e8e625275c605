namespace Stage;

/// <summary>
/// A handle on one part of an object, such as a state of an animation. Handles on the same part are equal, and a handle
/// equals null once the object is destroyed.
/// </summary>
/// <param name="part">Tells the object's parts apart.</param>
public abstract class TrackedReference(StageObject owner, object part)
{
    private readonly StageObject owner = owner;
    private readonly object part = part;

    public bool IsValid => owner != null;

    public override bool Equals(object? other) =>
        other is null
            ? !IsValid
            : other is TrackedReference handle && owner == handle.owner && part.Equals(handle.part);

    public override int GetHashCode() => HashCode.Combine(owner.InstanceId, part);

    public static bool operator ==(TrackedReference? a, TrackedReference? b) => a?.Equals(b) ?? b?.Equals(null) ?? true;

    public static bool operator !=(TrackedReference? a, TrackedReference? b) => !(a == b);
}
