using System.Reflection;
using System.Runtime.CompilerServices;

namespace Stage;

/// <summary>
/// The base class of scene objects, components and assets. Once destroyed, an object equals null wherever it is still
/// referenced: test with <c>==</c>, never with <c>is null</c>, <c>?.</c> or <c>??</c>.
/// </summary>
public abstract class StageObject
{
    private const BindingFlags Constructors = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;

    [PerProcess]
    private static int lastId;
    private string name = "";

    protected StageObject()
    {
        InstanceId = Interlocked.Increment(ref lastId);
        ObjectTable.Add(this);
    }

    /// <summary>Unique among all objects of the process.</summary>
    public int InstanceId { get; private set; }

    public virtual string Name
    {
        get => name;
        set => name = value ?? "";
    }

    [NotAuthored]
    public HideFlags HideFlags { get; set; }

    internal bool IsDestroyed { get; private set; }

    /// <summary>True once destruction has started, so that hooks cannot start it a second time.</summary>
    internal bool IsEnding { get; private set; }

    /// <summary>
    /// True once destruction has been requested. The object stays alive until this frame's hooks have run.
    /// </summary>
    public bool IsDoomed { get; internal set; }

    /// <summary>
    /// Destroys a scene object with all below it, a single component or an asset: in this frame, or
    /// <paramref name="delay"/> seconds of game time later. What is in a scene goes after the late-frame hooks and is not
    /// drawn any more; assets go after the picture.
    /// </summary>
    public static void Destroy(StageObject? target, float delay = 0f)
    {
        if (target is SceneNode)
            DestroyNow(target); // which refuses
        else if (target != null)
            StageHost.Current.Doomed.Add(target, delay);
    }

    /// <summary>Destroys an object immediately.</summary>
    public static void DestroyNow(StageObject? target)
    {
        if (target == null)
            return;
        if (target is SceneNode)
            DebugLog.Error($"The node of {target.Name} goes only with its object.");
        else
            target.End();
    }

    /// <summary>A scene object survives the loading of other scenes, with all below it.</summary>
    public static void KeepAcrossScenes(StageObject target)
    {
        SceneObject? scene = target as SceneObject;
        if (target is Component component)
            scene = component.Owner;
        if (scene != null)
            StageHost.Current.Scenes.Keep(scene);
    }

    /// <summary>
    /// Clones an object with its descendants. References within the original are remapped to the clone; others are
    /// kept. Cloning a component clones its whole object. The clone goes to the scene's root, or under
    /// <paramref name="parent"/> with the original's local transform unless <paramref name="keepWorld"/> is set.
    /// </summary>
    public static T Instantiate<T>(T original, SceneNode? parent = null, bool keepWorld = false)
        where T : StageObject => Content.Cloner.Clone(original, parent, keepWorld, null);

    /// <summary>Clones an object and gives the clone a world position and rotation.</summary>
    public static T Instantiate<T>(T original, Vector3 position, Quaternion rotation, SceneNode? parent = null)
        where T : StageObject => Content.Cloner.Clone(original, parent, false, (position, rotation));

    /// <summary>The first component of this type on an active object of a loaded scene.</summary>
    public static T? FindOne<T>()
        where T : class => StageHost.Current.Scenes.Components<T>(false).FirstOrDefault();

    /// <summary>All components of this type in the loaded scenes.</summary>
    public static T[] FindAll<T>(bool includeInactive = false)
        where T : class => StageHost.Current.Scenes.Components<T>(includeInactive).ToArray();

    /// <summary>
    /// Copies an asset. The default is a new object with the same authored members; an asset that holds anything else
    /// overrides it.
    /// </summary>
    internal virtual StageObject Copy() =>
        GetType().GetConstructor(Constructors, Type.EmptyTypes) is { } constructor
            ? CopyMembersTo((StageObject)constructor.Invoke(null))
            : throw new NotSupportedException($"{this} cannot be copied.");

    /// <summary>Gives a new object of this class the same name and authored members.</summary>
    private protected T CopyMembersTo<T>(T copy)
        where T : StageObject
    {
        copy.Name = Name;
        Content.FieldCopier.Copy(this, copy, new());
        return copy;
    }

    /// <summary>
    /// An estimate of the memory that the object takes, in bytes. Assets add the exact size of their data.
    /// </summary>
    internal virtual long MemoryBytes => 128;

    private protected static long SizeOf<T>(T[]? values) => (values?.LongLength ?? 0) * Unsafe.SizeOf<T>();

    /// <summary>
    /// Runs hooks and releases children and unmanaged resources, just before the object starts to equal null.
    /// </summary>
    internal virtual void TearDown() { }

    internal void End()
    {
        if (!BeginEnd())
            return;
        try
        {
            TearDown();
        }
        finally
        {
            MarkDestroyed();
        }
    }

    /// <summary>Marks the start of destruction. Returns false if it had already started.</summary>
    private protected bool BeginEnd()
    {
        if (IsEnding)
            return false;
        IsEnding = IsDoomed = true;
        return true;
    }

    internal void MarkDestroyed()
    {
        IsEnding = IsDestroyed = true;
        ObjectTable.Remove(this);
    }

    /// <summary>
    /// Creates a placeholder for a destroyed object that was garbage-collected. Only its class and ID are valid.
    /// </summary>
    internal static StageObject Remains(Type type, int instanceId)
    {
        var remains = (StageObject)RuntimeHelpers.GetUninitializedObject(type);
        remains.InstanceId = instanceId;
        remains.name = "";
        remains.IsDoomed = true;
        remains.IsEnding = remains.IsDestroyed = true;
        return remains;
    }

    /// <summary>Objects compare by reference, except that a destroyed object also equals null.</summary>
    public static bool operator ==(StageObject? a, StageObject? b) =>
        ReferenceEquals(b, null) ? Missing(a)
        : ReferenceEquals(a, null) ? b.IsDestroyed
        : ReferenceEquals(a, b);

    public static bool operator !=(StageObject? a, StageObject? b) => !(a == b);

    /// <summary>True unless the object is null or destroyed.</summary>
    public static implicit operator bool(StageObject? o) => !Missing(o);

    private static bool Missing(StageObject? o) => ReferenceEquals(o, null) || o.IsDestroyed;

    public override bool Equals(object? other) => other is null ? IsDestroyed : ReferenceEquals(this, other);

    public override int GetHashCode() => InstanceId;

    public override string ToString() => IsDestroyed ? "null" : $"{Name} ({GetType().Name})";
}

/// <summary>Excludes an object in a scene from being listed or saved.</summary>
[Flags]
public enum HideFlags
{
    None = 0,
    HideInHierarchy = 1,
    DontSave = 4,
    HideAndDontSave = 5,
}
