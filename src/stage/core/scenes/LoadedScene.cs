namespace Stage.Scenes;

/// <summary>What stands behind a <see cref="Scene"/>.</summary>
internal sealed class LoadedScene(string name)
{
    /// <summary>Hooks may make new objects while a scene is emptied, but not for ever.</summary>
    private const int MostPasses = 8;

    [PerProcess]
    private static int lastHandle;

    public string Name => name;
    public int Handle { get; } = ++lastHandle;
    public List<SceneNode> Roots { get; } = [];
    public bool IsGone { get; set; }

    /// <summary>Takes an object without a parent, from another scene or from none. No hook runs.</summary>
    public void Add(SceneObject root)
    {
        root.Home?.Roots.RemoveSame(root.Node);
        Roots.Add(root.Node);
        Enter(root, this);
    }

    /// <summary>Tells an object and all below it where they are now.</summary>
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
        for (int pass = 0; pass < MostPasses && Roots.Count > 0; pass++)
            foreach (SceneNode root in Roots.ToArray())
                if (root.Owner.Home == this && root.Parent == null)
                    StageObject.DestroyNow(root.Owner);
    }
}
