namespace Stage.Scenes;

/// <summary>The state behind a <see cref="Scene"/> handle.</summary>
internal sealed class LoadedScene(string name)
{
    /// <summary>
    /// Hooks may create objects while a scene is being emptied; this limits how often it is emptied again.
    /// </summary>
    private const int MaxPasses = 8;

    [PerProcess]
    private static int lastHandle;

    public string Name => name;
    public int Handle { get; } = ++lastHandle;
    public List<SceneNode> Roots { get; } = [];
    public bool IsLeaving { get; set; }
    public bool IsGone { get; set; }

    /// <summary>Adds a root object, moving it from its previous scene if it has one. No hooks run.</summary>
    public void Add(SceneObject root)
    {
        root.Home?.Roots.RemoveSame(root.Node);
        Roots.Add(root.Node);
        Enter(root, this);
    }

    /// <summary>Sets the scene of an object and all its descendants.</summary>
    public static void Enter(SceneObject o, LoadedScene? home)
    {
        if (o.Home == home)
            return;
        o.Home = home;
        for (int i = 0; i < o.Node.ChildCount; i++)
            Enter(o.Node.GetChild(i).Owner, home);
    }

    public void DestroyAll()
    {
        for (int pass = 0; pass < MaxPasses && Roots.Count > 0; pass++)
            foreach (SceneNode root in Roots.ToArray())
                if (root.Owner.Home == this && root.Parent == null)
                    StageObject.DestroyNow(root.Owner);
    }
}
