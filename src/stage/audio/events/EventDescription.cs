namespace StageAudio;

/// <summary>Identifies a parameter of one event by its position among the event's parameters.</summary>
public readonly record struct ParameterId(int Index);

/// <summary>A handle to an event of a loaded bank. It becomes invalid when the bank is unloaded.</summary>
public sealed class EventDescription
{
    internal EventDescription(string path, EventDefinition definition)
    {
        Path = path;
        Definition = definition;
    }

    /// <summary>For example "event:/Hero/Step".</summary>
    public string Path { get; }
    public bool IsValid => Definition is not null;
    public bool Is3D => Definition?.Distance is not null;

    /// <summary>Whether the event ends by itself.</summary>
    public bool IsOneShot => Definition is { Loop: false };
    public float MinDistance => Definition?.Distance?.X ?? 0f;
    public float MaxDistance => Definition?.Distance?.Y ?? 0f;

    /// <summary>Null after the bank is unloaded, so that a stale handle keeps no samples in memory.</summary>
    internal EventDefinition? Definition { get; set; }

    /// <summary>Returns null if the event has no parameter of this name.</summary>
    public ParameterId? FindParameter(string? name) =>
        Array.IndexOf(Definition?.ParameterNames ?? [], name) is >= 0 and var index ? new(index) : null;

    /// <summary>Decodes the event's sounds now rather than when they first play.</summary>
    public void LoadSampleData()
    {
        foreach (var sound in Definition?.Layers.SelectMany(layer => layer.Sounds) ?? [])
            sound.Preload();
    }
}
