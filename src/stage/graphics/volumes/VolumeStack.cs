namespace Stage.Graphics;

/// <summary>
/// The post-processing settings of the camera being drawn: one component of each registered class, blended from all
/// volumes. Any other state in these components is shared by all cameras.
/// </summary>
public sealed class VolumeStack
{
    private readonly List<Type> order =
    [
        typeof(Bloom),
        typeof(Vignette),
        typeof(ToneCurve),
        typeof(ColorCurves),
        typeof(LiftGammaGain),
    ];

    /// <summary>In the registered order, followed by those of other classes that somebody asked for.</summary>
    private readonly List<VolumeComponent> components = [];
    private readonly Dictionary<Type, VolumeComponent> defaults = [];
    private readonly List<Volume> volumes = [];
    private int placed;

    /// <summary>
    /// Registers an effect class. Effects run in the order in which they were registered; one that never was runs after
    /// all others.
    /// </summary>
    public void Register(Type type)
    {
        if (!order.Contains(type))
            order.Add(type);
    }

    public IReadOnlyList<VolumeComponent> Components
    {
        get
        {
            PlaceRegistered();
            return components;
        }
    }

    public T Get<T>()
        where T : VolumeComponent => (T)Get(typeof(T));

    private VolumeComponent Get(Type type)
    {
        PlaceRegistered();
        return FindOrAdd(type);
    }

    private void PlaceRegistered()
    {
        for (; placed < order.Count; placed++)
        {
            VolumeComponent component = FindOrAdd(order[placed]);
            components.Remove(component);
            components.Insert(placed, component);
        }
    }

    private VolumeComponent FindOrAdd(Type type)
    {
        foreach (VolumeComponent known in components)
            if (known.GetType() == type)
                return known;
        var added = (VolumeComponent)Activator.CreateInstance(type)!;
        components.Add(added);
        defaults[type] = added.Copy();
        return added;
    }

    internal void Add(Volume volume) => volumes.Add(volume);

    internal void Remove(Volume volume) => volumes.Remove(volume);

    /// <summary>Resets all settings to their defaults, then blends in each volume.</summary>
    /// <param name="layers">Only volumes on the layers of this mask are blended.</param>
    internal void Blend(int layers)
    {
        PlaceRegistered();
        foreach (VolumeComponent component in components)
            component.CopyFrom(defaults[component.GetType()], false);
        // A stable insertion sort by priority, which is cheap because the list is usually sorted already.
        for (int sorted = 1; sorted < volumes.Count; sorted++)
        for (int i = sorted; i > 0 && volumes[i - 1].Priority > volumes[i].Priority; i--)
            (volumes[i - 1], volumes[i]) = (volumes[i], volumes[i - 1]);
        foreach (Volume volume in volumes)
        {
            VolumeProfile? profile = volume.ProfileInUse;
            if (profile != null && volume.Weight > 0f && (layers >> volume.Owner.Layer & 1) != 0)
                Blend(profile, MathF.Min(volume.Weight, 1f));
        }
    }

    private void Blend(VolumeProfile profile, float weight)
    {
        for (int place = 0; place < profile.Components.Count; place++)
        {
            VolumeComponent component = profile.Components[place];
            if (!component.Active)
                continue;
            IReadOnlyList<VolumeParameter> from = component.Parameters;
            IReadOnlyList<VolumeParameter> into = Get(component.GetType()).Parameters;
            for (int i = 0; i < from.Count; i++)
                if (from[i].IsOverridden)
                    into[i].BlendTo(from[i], weight);
        }
    }
}
