namespace Stage.Animation;

internal enum TrackKind : byte
{
    Position,
    Rotation,
    Scale,

    /// <summary>One number of a component, or the weight of a blend shape.</summary>
    Property,

    /// <summary>How far the whole character has moved. Only differences between two times are used.</summary>
    RootPosition,
    RootRotation,
}

/// <summary>What a track animates.</summary>
/// <param name="Path">The node below the animated object, or "" for that object itself.</param>
/// <param name="Property">For property tracks, the class and member, such as "Light.Color.R".</param>
internal readonly record struct TrackTarget(string Path, TrackKind Kind, string Property = "")
{
    public bool IsRotation => Kind is TrackKind.Rotation or TrackKind.RootRotation;
    public bool IsRootMotion => Kind is TrackKind.RootPosition or TrackKind.RootRotation;
}
