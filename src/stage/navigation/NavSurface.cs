namespace Stage.Navigation;

/// <summary>
/// Makes a baked mesh available to queries and agents while it is enabled. The mesh stays where it was baked, wherever
/// this object is.
/// </summary>
public sealed class NavSurface : Behaviour
{
    public NavMeshData? Data
    {
        get;
        set
        {
            field = value;
            Invalidate();
        }
    }

    /// <summary>
    /// The mesh with obstacles carved out. It is null until the world needs it, and replaced on each change.
    /// </summary>
    internal NavQuery? Query { get; set; }

    private protected override void Joined() => StageHost.Current.Navigation.Surfaces.Add(this);

    private protected override void Left()
    {
        StageHost.Current.Navigation.Surfaces.Remove(this);
        Invalidate();
    }

    internal void Invalidate() => Query = null;
}
