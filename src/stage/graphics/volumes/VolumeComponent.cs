/*
 * Finds the public parameter members of an effect class by reflection and lists them in a fixed
 * order, so that copying and blending need no code per effect. The member lookup is cached per
 * class, the parameter objects per instance. Copy builds an independent instance including
 * override flags, while VolumeStack calls CopyFrom without flags to reset its components before
 * each blend.
 */
using System.Collections.Concurrent;
using System.Reflection;

namespace Stage.Graphics;

/// <summary>
/// The settings of one post-processing effect. Its parameters are its public <see cref="VolumeParameter"/> members, in
/// source order. The defaults must leave the image unchanged.
/// </summary>
public abstract class VolumeComponent : StageObject
{
    [PerProcess]
    private static readonly ConcurrentDictionary<Type, MemberInfo[]> Members = new();
    private VolumeParameter[]? parameters;

    protected VolumeComponent() => Name = GetType().Name;

    /// <summary>An inactive component is ignored when volumes are blended.</summary>
    public bool Active { get; set; } = true;

    /// <summary>
    /// The objects are read on first access and then kept, so a parameter member reassigned later
    /// does not show up here.
    /// </summary>
    public IReadOnlyList<VolumeParameter> Parameters =>
        parameters ??= Array.ConvertAll(MembersOf(GetType()), m => (VolumeParameter)Get(m, this)!);

    public VolumeParameter? Find(string name) =>
        Array.Find(MembersOf(GetType()), m => m.Name == name) is { } member
            ? (VolumeParameter?)Get(member, this)
            : null;

    private static object? Get(MemberInfo member, object from) =>
        member is FieldInfo field ? field.GetValue(from) : ((PropertyInfo)member).GetValue(from);

    /// <summary>
    /// Sorting gives all instances of a class the same order, which lets callers pair parameters by
    /// index.
    /// </summary>
    private static MemberInfo[] MembersOf(Type type) =>
        Members.GetOrAdd(
            type,
            static type =>
                type.GetMembers(BindingFlags.Instance | BindingFlags.Public)
                    .Where(m =>
                        (
                            m is FieldInfo f ? f.FieldType
                            : m is PropertyInfo p && p.GetIndexParameters().Length == 0 ? p.PropertyType
                            : null
                        )?.IsAssignableTo(typeof(VolumeParameter)) == true
                    )
                    .OrderBy(m => m.MetadataToken)
                    .ToArray()
        );

    internal override VolumeComponent Copy()
    {
        var copy = (VolumeComponent)Activator.CreateInstance(GetType())!;
        copy.CopyFrom(this, true);
        return copy;
    }

    /// <summary>
    /// The source must be of the same class, because parameters are matched by index and cast to
    /// the same value type.
    /// </summary>
    internal void CopyFrom(VolumeComponent source, bool withFlags)
    {
        Active = source.Active;
        for (int i = 0; i < Parameters.Count; i++)
        {
            Parameters[i].CopyFrom(source.Parameters[i]);
            if (!withFlags)
                continue;
            Parameters[i].IsOverridden = source.Parameters[i].IsOverridden;
            // The value copied above may be a reference still shared with the source.
            Parameters[i].Detach();
        }
    }
}
