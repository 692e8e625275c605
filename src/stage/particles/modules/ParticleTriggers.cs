namespace Stage;

/// <summary>Which particles a trigger kills.</summary>
public enum ParticleTriggerKill
{
    None,

    /// <summary>Those inside, such as rain below a roof.</summary>
    Inside,

    /// <summary>Those outside, such as dust that must not leave a room.</summary>
    Outside,
}

/// <summary>
/// Notices when particles enter and leave triggers, which <see cref="ParticleSystem.ContactsMade"/> reports.
/// </summary>
[Serializable]
public sealed class ParticleTriggers
{
    public bool Enabled { get; set; } = true;

    /// <summary>The mask of the layers whose triggers count.</summary>
    public int Layers { get; set; } = Physics.AllLayers;

    /// <summary>If there are any, only these colliders count. They need not be triggers.</summary>
    public Collider?[] Colliders
    {
        get;
        set => field = value ?? [];
    } = [];
    public ParticleTriggerKill Kills { get; set; }
}
