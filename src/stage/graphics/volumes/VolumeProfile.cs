/*
 * Holds effect components in a list and looks them up by their exact class. The profile owns its
 * components: Remove and TearDown destroy them, and Copy duplicates each one, so that a volume can
 * change or destroy its copy without touching the source.
 */
namespace Stage.Graphics;

/// <summary>A set of effect settings, at most one of each class.</summary>
public sealed class VolumeProfile : StageObject
{
    private readonly List<VolumeComponent> components = [];

    public IReadOnlyList<VolumeComponent> Components => components;

    public T Add<T>()
        where T : VolumeComponent => (T)Add(typeof(T));

    /// <summary>
    /// If the class is already present, its component is returned with its settings kept, which
    /// upholds the limit of one per class. The type needs a parameterless constructor.
    /// </summary>
    public VolumeComponent Add(Type type)
    {
        VolumeComponent? held = Get(type);
        if (held != null)
            return held;
        var added = (VolumeComponent)Activator.CreateInstance(type)!;
        components.Add(added);
        return added;
    }

    /// <summary>Returns null if the profile does not contain this effect.</summary>
    public T? Get<T>()
        where T : VolumeComponent => (T?)Get(typeof(T));

    /// <summary>
    /// Compares exact classes, so asking for a base class does not find a component of a derived
    /// one.
    /// </summary>
    public VolumeComponent? Get(Type type) => components.Find(c => c.GetType() == type);

    public bool TryGet<T>([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out T? component)
        where T : VolumeComponent => (component = Get<T>()) != null;

    public bool Has<T>()
        where T : VolumeComponent => Get<T>() != null;

    public void Remove<T>()
        where T : VolumeComponent
    {
        T? held = Get<T>();
        if (held == null)
            return;
        components.Remove(held);
        DestroyNow(held);
    }

    internal override VolumeProfile Copy()
    {
        VolumeProfile copy = new() { Name = Name };
        foreach (VolumeComponent component in components)
            copy.components.Add(component.Copy());
        return copy;
    }

    internal override void TearDown()
    {
        foreach (VolumeComponent component in components)
            DestroyNow(component);
    }
}
