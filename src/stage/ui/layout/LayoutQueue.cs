/*
 * Collects the layout roots that need a rebuild and runs their measure and layout passes.
 * LayoutRebuilder calls Add when something changes; Run then works through the waiting roots,
 * while Settle rebuilds one root at once. Both end in Rebuild, which handles widths completely
 * before heights. Callbacks may queue more work while a rebuild runs, so both repeat, at most
 * MaxPasses times.
 */
namespace Stage.UI;

/// <summary>The queue of layouts to rebuild before the next draw.</summary>
internal sealed class LayoutQueue
{
    /// <summary>
    /// One layout can invalidate another. This limit stops two that never converge from hanging the frame.
    /// </summary>
    private const int MaxPasses = 8;

    /// <summary>
    /// Compares by reference, so a root marked many times is rebuilt once per round.
    /// </summary>
    private readonly HashSet<RectNode> waiting = new(ReferenceEqualityComparer.Instance);
    private bool isRunning;
    /// <summary>
    /// The root that Settle is working on, or null outside Settle.
    /// </summary>
    private RectNode? settling;
    private bool isUnsettled;

    /// <summary>Queues the outermost layout around a rectangle that changed.</summary>
    public void Add(RectNode root, RectNode changed)
    {
        waiting.Add(root);
        // A change inside the settling root asks Settle for another pass. The root also stays in
        // the waiting set for the next Run.
        isUnsettled |= settling != null && changed.IsChildOf(settling);
    }

    /// <summary>
    /// Rebuilds the layouts of this rectangle and below until none of them changes another. A nested layout that fits its
    /// own size does so only after those around it have used the old one.
    /// </summary>
    public void Settle(RectNode root)
    {
        // A callback can call Settle again, so the outer root is kept and restored afterwards.
        RectNode? outer = settling;
        settling = root;
        int pass = 0;
        do
        {
            // Reset before the rebuild, so that just the changes made during this pass ask for
            // another.
            isUnsettled = false;
            Rebuild(root);
        } while (isUnsettled && ++pass < MaxPasses);
        settling = outer;
        // A nested call may have changed sizes that the outer one already used, so the outer one
        // must run again.
        isUnsettled = outer != null;
    }

    public void Run()
    {
        // Calls from inside a rebuild return at once; what they queued is taken by a later round
        // of the loop below.
        if (isRunning)
            return;
        isRunning = true;
        for (int round = 0; waiting.Count > 0 && round < MaxPasses; round++)
        {
            // Outer layouts come first, since they set the sizes that inner ones work with. The
            // copy lets callbacks add to the set during the round; roots left after the last round
            // wait for the next Run.
            RectNode[] due = [.. waiting.Where(r => r != null).OrderBy(Depth)];
            waiting.Clear();
            foreach (RectNode root in due)
                if (root != null && root.Owner.ActiveInHierarchy)
                    Rebuild(root);
        }
        isRunning = false;
    }

    private static int Depth(SceneNode node)
    {
        int depth = 0;
        for (SceneNode? above = node.Parent; above != null; above = above.Parent)
            depth++;
        return depth;
    }

    /// <summary>
    /// The order matters: heights can depend on widths, as in a flexible grid, so widths must be
    /// set before heights are measured.
    /// </summary>
    private static void Rebuild(RectNode root)
    {
        Measure(root, 0);
        Control(root, 0);
        Measure(root, 1);
        Control(root, 1);
    }

    private static void Measure(RectNode rect, int axis)
    {
        if (!rect.Owner.ActiveInHierarchy)
            return;
        Component[]? components = EnabledComponents<ILayoutElement>(rect);
        // Without a layout element or controller here, the whole branch below is skipped.
        if (components is null && !rect.Owner.Components.Any(c => c is ILayoutController))
            return;
        // Children are measured before their parent, whose totals are built from their sizes.
        for (int i = 0; i < rect.ChildCount; i++)
            if (rect.GetChild(i) is RectNode child)
                Measure(child, axis);
        foreach (Component component in components ?? [])
            Guarded(
                component,
                axis == 0
                    ? static c => ((ILayoutElement)c).MeasureHorizontal()
                    : static c => ((ILayoutElement)c).MeasureVertical()
            );
    }

    private static void Control(RectNode rect, int axis)
    {
        if (!rect.Owner.ActiveInHierarchy || EnabledComponents<ILayoutController>(rect) is not { } components)
            return;
        Action<Component> apply =
            axis == 0
                ? static c => ((ILayoutController)c).LayoutHorizontal()
                : static c => ((ILayoutController)c).LayoutVertical();
        // Self controllers go first, so the others on this object arrange children within its
        // final size. The children's own controllers follow last, because they need the sizes set
        // here.
        foreach (Component component in components)
            if (component is ILayoutSelfController)
                Guarded(component, apply);
        foreach (Component component in components)
            if (component is not ILayoutSelfController)
                Guarded(component, apply);
        for (int i = 0; i < rect.ChildCount; i++)
            if (rect.GetChild(i) is RectNode child)
                Control(child, axis);
    }

    private static Component[]? EnabledComponents<T>(RectNode rect)
    {
        List<Component>? found = null;
        foreach (Component component in rect.Owner.ComponentList)
            if (component is T and not Behaviour { IsActiveAndEnabled: false })
                (found ??= []).Add(component);
        // Returns a copy, so callbacks can add or remove components during the loop, or null if
        // none match.
        return found?.ToArray();
    }

    private static void Guarded(Component component, Action<Component> call)
    {
        try
        {
            call(component);
        }
        catch (Exception error)
        {
            // Logs the error and goes on, so one failing component neither stops the others nor
            // leaves isRunning set, which would block later runs.
            DebugLog.Exception(error, component);
        }
    }
}
