using System.Collections.Concurrent;
using System.Reflection;

namespace Stage;

/// <summary>
/// Calls the per-frame hooks of all active components. A class is listed only for the hooks it overrides.
/// </summary>
internal sealed class FrameHooks
{
    private static readonly string[] Names =
    [
        nameof(ScriptComponent.EachFixedStep),
        nameof(ScriptComponent.EachFrame),
        nameof(ScriptComponent.EachLateFrame),
        nameof(ScriptComponent.EachGuiPass),
        nameof(ScriptComponent.EachGizmoPass),
    ];

    [PerProcess]
    private static readonly ConcurrentDictionary<Type, int[]> Overridden = new();

    /// <summary>In the order of <see cref="Names"/>.</summary>
    private readonly HookList[] lists = [new(0), new(1), new(2), new(3), new(4)];
    private readonly HookList all = new(5);
    private readonly HookList starting = new(6);

    /// <summary>True if any active component overrides the immediate-mode GUI hook.</summary>
    public bool HasGuiPass => !lists[3].IsEmpty;

    public void Join(ScriptComponent component)
    {
        all.Add(component);
        if (component.HasStarted)
            Register(component);
        else
            starting.Add(component);
    }

    public void Leave(ScriptComponent component)
    {
        all.Remove(component);
        starting.Remove(component);
        foreach (HookList list in lists)
            list.Remove(component);
    }

    /// <summary>Runs the pending start hooks, including those of components that the hooks themselves enable.</summary>
    public void RunStarts()
    {
        while (!starting.IsEmpty)
            starting.Run(new Start(this));
    }

    public void RunFixedStep() => lists[0].Run(new FixedStep());

    public void RunFrame() => lists[1].Run(new Frame());

    public void RunLateFrame() => lists[2].Run(new LateFrame());

    public void RunGuiPass() => lists[3].Run(new Any(static component => component.EachGuiPass()));

    public void RunGizmoPass() => lists[4].Run(new Any(static component => component.EachGizmoPass()));

    /// <summary>Calls a hook on every active component.</summary>
    public void CallAll(Action<ScriptComponent> hook) => all.Run(new Any(hook));

    private void Register(ScriptComponent component)
    {
        foreach (int list in Overridden.GetOrAdd(component.GetType(), HooksOf))
            lists[list].Add(component);
    }

    private static int[] HooksOf(Type type) =>
        [
            .. Enumerable
                .Range(0, Names.Length)
                .Where(list =>
                    type.GetMethod(
                        Names[list],
                        BindingFlags.Instance | BindingFlags.NonPublic,
                        Type.EmptyTypes
                    )!.DeclaringType != typeof(ScriptComponent)
                ),
        ];

    private readonly struct Start(FrameHooks hooks) : IHook
    {
        public void Call(ScriptComponent component)
        {
            hooks.starting.Remove(component);
            hooks.Register(component);
            component.HasStarted = true;
            component.WhenStarted();
        }
    }

    private readonly struct FixedStep : IHook
    {
        public void Call(ScriptComponent component) => component.EachFixedStep();
    }

    private readonly struct Frame : IHook
    {
        public void Call(ScriptComponent component) => component.EachFrame();
    }

    private readonly struct LateFrame : IHook
    {
        public void Call(ScriptComponent component) => component.EachLateFrame();
    }

    private readonly struct Any(Action<ScriptComponent> hook) : IHook
    {
        public void Call(ScriptComponent component) => hook(component);
    }
}
