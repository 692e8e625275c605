namespace Stage;

/// <summary>
/// Propagates a change of an object's active flag or parent down the hierarchy. All objects get their new state before
/// the first hook runs. Hooks run parents first on activation and children first on deactivation.
/// </summary>
internal static class Activation
{
    /// <summary>
    /// The components still to be notified, used as a stack: when a hook activates further objects, the nested call
    /// appends its entries and removes them before it returns.
    /// </summary>
    [PerProcess]
    private static readonly List<(Component Component, bool On)> Waiting = [];

    public static void Refresh(params ReadOnlySpan<SceneObject> roots)
    {
        int first = Waiting.Count;
        foreach (SceneObject root in roots)
            Mark(root, root.Node.Parent == null || root.Node.Parent.Owner.ActiveInHierarchy);
        int end = Waiting.Count;
        try
        {
            for (int i = first; i < end; i++)
                if (Waiting[i].Component != null)
                    Waiting[i].Component.WhenObjectSwitched(Waiting[i].On);
        }
        finally
        {
            Waiting.RemoveRange(first, end - first);
        }
    }

    private static void Mark(SceneObject o, bool activeAbove)
    {
        bool on = activeAbove && o.ActiveSelf && o.Home is not null && !o.IsEnding;
        if (on == o.ActiveInHierarchy)
            return;
        o.ActiveInHierarchy = on;
        if (on)
            Register(o, on);
        for (int i = 0; i < o.Node.ChildCount; i++)
            Mark(o.Node.GetChild(i).Owner, on);
        if (!on)
            Register(o, on);
        Waiting.Add((o.Node, on));
    }

    private static void Register(SceneObject o, bool on)
    {
        for (int i = 0; i < o.Components.Count; i++)
            Waiting.Add((o.Components[i], on));
    }
}
