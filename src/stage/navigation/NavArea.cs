namespace Stage.Navigation;

/// <summary>A box that gives the floors inside it an area and flags. Only the bake reads it.</summary>
public sealed class NavArea : Behaviour
{
    /// <summary>The flags of floors that no box paints.</summary>
    public const int DefaultFlags = 1;

    public Vector3 Center { get; set; }
    public Vector3 Size { get; set; } = Vector3.One;

    /// <summary>The area's name. "NotWalkable" removes the floors.</summary>
    public string Area { get; set; } = "Walkable";

    /// <summary>The bits that the flag filter of <see cref="PathFinding"/> tests.</summary>
    public int Flags { get; set; } = DefaultFlags;
}
