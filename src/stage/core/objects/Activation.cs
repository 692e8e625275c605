namespace Stage;

/// <summary>
/// Carries a change of an object's switch or place down the hierarchy. All objects take their new state before the
/// first hook runs, so a hook finds the whole tree. Hooks run parents first when switching on, children first when off.
/// </summary>
internal static class Activation
{
    /// <summary>
    /// Who has still to be told. Hooks switch further objects: those stand behind the ones of the outer call, and leave
    /// first.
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
            Enlist(o, on);
        for (int i = 0; i < o.Node.ChildCount; i++)
            Mark(o.Node.GetChild(i).Owner, on);
        if (!on)
            Enlist(o, on);
        Waiting.Add((o.Node, on));
    }

    private static void Enlist(SceneObject o, bool on)
    {
        for (int i = 0; i < o.Components.Count; i++)
            Waiting.Add((o.Components[i], on));
    }
}
