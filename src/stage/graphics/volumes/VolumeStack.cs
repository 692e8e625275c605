namespace Stage.Graphics;

/// <summary>The effect settings that hold for the camera being drawn: one component of each registered class, blended from all volumes.
/// What a component keeps besides its parameters is shared by all cameras.</summary>
public sealed class VolumeStack
{
    private static readonly List<Type> Types = [typeof(Bloom), typeof(Vignette), typeof(ToneCurve), typeof(ColorCurves), typeof(LiftGammaGain)];
    private readonly List<(VolumeComponent Now, VolumeComponent Default)> components = [];
    private readonly List<Volume> volumes = [];

    /// <summary>Makes an effect known; effects run in the order in which they were registered.</summary>
    public static void Register(Type type) { if (!Types.Contains(type)) Types.Add(type); }
    public static void Register<T>() where T : VolumeComponent => Register(typeof(T));

    public IEnumerable<VolumeComponent> Components { get { Complete(); return components.Select(c => c.Now); } }

    public T Get<T>() where T : VolumeComponent
    {
        Register<T>();
        Complete();
        return (T)components[Types.IndexOf(typeof(T))].Now;
    }

    private void Complete()
    {
        while (components.Count < Types.Count)
        {
            VolumeComponent make() => (VolumeComponent)Activator.CreateInstance(Types[components.Count])!;
            components.Add((make(), make()));
        }
    }

    internal void Add(Volume volume) => volumes.Add(volume);
    internal void Remove(Volume volume) => volumes.Remove(volume);

    /// <summary>Begins with the defaults, then lets each volume have its say.</summary>
    /// <param name="layers">The volumes that count, by the layer of their objects.</param>
    internal void Blend(int layers)
    {
        Complete();
        foreach (var (now, standard) in components) now.CopyFrom(standard, false);
        foreach (Volume volume in volumes.OrderBy(v => v.Priority))
        {
            VolumeProfile? profile = volume.SharedProfile;
            if (profile == null || volume.Weight <= 0f || (layers >> volume.Owner.Layer & 1) == 0) continue;
            foreach (VolumeComponent component in profile.Components)
            {
                if (!component.Active) continue;
                int place = Types.IndexOf(component.GetType());
                if (place < 0) { Register(component.GetType()); Complete(); place = Types.Count - 1; }
                VolumeComponent into = components[place].Now;
                for (int i = 0; i < component.Parameters.Count; i++)
                    if (component.Parameters[i].IsOverridden) into.Parameters[i].BlendTo(component.Parameters[i], Maths.Clamp01(volume.Weight));
            }
        }
    }
}
