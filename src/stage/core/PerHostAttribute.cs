namespace Stage;

/// <summary>
/// Marks static state that belongs to one host, so that the next host in the process starts clean. When the host ends,
/// a field, property or event gets its initial value again, a read-only collection is cleared, and a parameterless
/// method is called (before the fields are reset). The class must be partial: a source generator writes the reset.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property | AttributeTargets.Event | AttributeTargets.Method)]
public sealed class PerHostAttribute : Attribute;

/// <summary>
/// Marks mutable static state that outlives a host on purpose, such as a reflection cache or a scratch buffer.
/// It must not keep stage objects or script references. Unmarked mutable static state is a build error.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property | AttributeTargets.Event)]
public sealed class PerProcessAttribute : Attribute;
