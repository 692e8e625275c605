/*
 * Keeps the components that want a call in each phase of a frame, and a queue of objects to
 * destroy. A component enters through Join; RunStarts runs its start hook if that has not happened
 * yet, and Enlist puts it in the list of each hook its class overrides. The Run methods walk those
 * lists by index, so Leave only blanks a slot and counts it in gaps, and the next pass over that
 * list closes it up. A component's Places holds its slot in each list, or -1, and must stay in
 * step with the lists. DoomedObjects works apart from this, on due times.
 */
using System.Collections.Concurrent;
using System.Reflection;

namespace Stage;

/// <summary>Calls the per-frame hooks of all active components. A class is listed only for the hooks it overrides.
/// What joins during a pass takes part from the next one on.</summary>
internal sealed class FrameHooks
{
    /// <summary>
    /// The order here sets the list numbers: lists, gaps, Places and the numbers passed to Run all
    /// follow it, so they change together.
    /// </summary>
    private static readonly string[] Names =
        [nameof(ScriptComponent.EachFixedStep), nameof(ScriptComponent.EachFrame), nameof(ScriptComponent.EachLateFrame), nameof(ScriptComponent.EachGuiPass), nameof(ScriptComponent.EachGizmoPass)];
    private static readonly ConcurrentDictionary<Type, bool[]> Overrides = new();

    private readonly List<ScriptComponent?>[] lists = [[], [], [], [], []];
    private readonly int[] gaps = new int[Names.Length];
    private readonly List<ScriptComponent> all = [];
    private List<ScriptComponent> starting = [], started = [];

    public void Join(ScriptComponent component)
    {
        all.Add(component);
        if (component.HasStarted) Enlist(component); else starting.Add(component);
    }

    public void Leave(ScriptComponent component)
    {
        all.Remove(component);
        // While RunStarts is working, the component may be in started instead; the checks in that
        // loop then decide about it.
        if (!component.HasStarted) starting.Remove(component);
        for (int list = 0; list < Names.Length; list++)
        {
            int place = component.Places[list];
            if (place < 0) continue;
            // Removing the slot would shift later components under a running pass, which would
            // then skip one.
            lists[list][place] = null;
            component.Places[list] = -1;
            gaps[list]++;
        }
    }

    private void Enlist(ScriptComponent component)
    {
        // A hook counts as overridden when the method found on the class is declared somewhere
        // other than ScriptComponent.
        bool[] wants = Overrides.GetOrAdd(component.GetType(), static type => Array.ConvertAll(Names, name =>
            type.GetMethod(name, BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.Public)!.DeclaringType != typeof(ScriptComponent)));
        for (int list = 0; list < Names.Length; list++)
        {
            // If Join runs during a component's own WhenStarted, it is enlisted there and again by
            // RunStarts; the place check keeps it from being called twice.
            if (!wants[list] || component.Places[list] >= 0) continue;
            component.Places[list] = lists[list].Count;
            lists[list].Add(component);
        }
    }

    /// <summary>Starts what waits, also what the start hooks themselves bring.</summary>
    public void RunStarts()
    {
        // Start hooks may call Join, which adds to starting while the loop walks started, so the
        // swap keeps the walked list unchanged. Rounds repeat until one brings nothing new.
        while (starting.Count > 0)
        {
            (starting, started) = (started, starting);
            foreach (ScriptComponent component in started)
            {
                if (component.HasStarted || !component.IsActiveAndEnabled) continue;
                // Set before the call, so a start hook that throws is not run again; the component
                // is still enlisted if it stays active.
                component.HasStarted = true;
                try { component.WhenStarted(); }
                catch (Exception error) { DebugLog.Exception(error, component); }
                if (component.IsActiveAndEnabled) Enlist(component);
            }
            started.Clear();
        }
    }

    public void RunFixedStep() => Run(0, static c => c.EachFixedStep());
    public void RunFrame() => Run(1, static c => c.EachFrame());
    public void RunLateFrame() => Run(2, static c => c.EachLateFrame());
    public void RunGuiPass() => Run(3, static c => c.EachGuiPass());
    public void RunGizmoPass() => Run(4, static c => c.EachGizmoPass());
    /// <summary>Some component takes part in the immediate-mode pass.</summary>
    public bool HasGuiPass => lists[3].Count > gaps[3];

    private void Run(int list, Action<ScriptComponent> hook)
    {
        List<ScriptComponent?> components = lists[list];
        Close(list);
        int count = components.Count;
        // The try encloses the inner loop, so it is entered anew only after a failure. Both loops
        // share i: if the second of three components throws, the outer loop raises i from 1 to 2
        // and the third still gets its call.
        for (int i = 0; i < count; i++)
            try { for (; i < count; i++)
                {
                    ScriptComponent? component = components[i];
                    if (!ReferenceEquals(component, null)) hook(component);
                } }
            catch (Exception error) { DebugLog.Exception(error, components[i]); }
    }

    /// <summary>Removes the gaps that leaving components left, keeping the order.</summary>
    private void Close(int list)
    {
        if (gaps[list] == 0) return;
        List<ScriptComponent?> components = lists[list];
        // With A, a gap and B, A stays at 0, B moves to 1 along with its place, and the one slot
        // left over at 2 is cut off.
        int to = 0;
        for (int from = 0; from < components.Count; from++)
        {
            ScriptComponent? component = components[from];
            if (ReferenceEquals(component, null)) continue;
            components[to] = component;
            component.Places[list] = to++;
        }
        components.RemoveRange(to, components.Count - to);
        gaps[list] = 0;
    }

    /// <summary>Tells every active component something; an error in one does not stop the others.</summary>
    public void TellAll(Action<ScriptComponent> hook)
    {
        // The copy lets a hook make components join or leave during the walk.
        foreach (ScriptComponent component in all.ToArray())
            if (component.IsActiveAndEnabled)
                try { hook(component); }
                catch (Exception error) { DebugLog.Exception(error, component); }
    }
}

/// <summary>What was destroyed and goes at the end of its frame.</summary>
internal sealed class DoomedObjects(Clock clock)
{
    private readonly List<(StageObject Target, double Due)> waiting = [];

    public void Add(StageObject target, float delay)
    {
        if (delay <= 0f) target.IsDoomed = true;
        // Negative infinity is due at the next Run whatever the clock reads; a delay of 2 at time
        // 10 is due at 12.
        waiting.Add((target, delay <= 0f ? double.NegativeInfinity : clock.Now + delay));
    }

    public void Run()
    {
        // Destroyed hooks may doom more: those go in the same frame.
        for (int i = 0; i < waiting.Count; i++)
            if (waiting[i].Due <= clock.Now)
            {
                StageObject target = waiting[i].Target;
                // Emptied rather than removed, so that i still points at the right entry;
                // RemoveAll drops the empty slots after the loop.
                waiting[i] = default;
                DebugLog.Guard(() => StageObject.DestroyNow(target));
            }
        waiting.RemoveAll(w => ReferenceEquals(w.Target, null));
    }
}
