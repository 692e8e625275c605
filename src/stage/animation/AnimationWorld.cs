namespace Stage.Animation;

/// <summary>
/// Poses all animated objects in the order in which they were enabled, just before the late-frame hooks.
/// </summary>
internal sealed class AnimationWorld
{
    private readonly List<AnimatingBehaviour> listed = [];

    public void Add(AnimatingBehaviour component)
    {
        if (!component.IsListed)
            listed.Add(component);
        component.IsListed = true;
    }

    internal void Run()
    {
        Clock clock = StageHost.Current.Clock;
        // Event handlers may enable more components. Those are appended, and are posed before their first frame is
        // drawn.
        int kept = 0;
        for (int i = 0; i < listed.Count; i++)
        {
            AnimatingBehaviour component = listed[i];
            component.IsListed = component.TakesPart;
            if (!component.IsListed)
                continue;
            listed[kept++] = component;
            RunFrame(component, clock);
        }
        listed.RemoveRange(kept, listed.Count - kept);
    }

    /// <summary>Poses what was enabled after <see cref="Run"/>, such as a character made by a late-frame hook.</summary>
    internal void RunNew()
    {
        Clock clock = StageHost.Current.Clock;
        for (int i = 0; i < listed.Count; i++)
            if (!listed[i].HasPosed && listed[i].TakesPart)
                RunFrame(listed[i], clock);
    }

    private static void RunFrame(AnimatingBehaviour component, Clock clock)
    {
        try
        {
            component.RunFrame(clock);
        }
        catch (Exception error)
        {
            DebugLog.Exception(error, component);
        }
    }
}
