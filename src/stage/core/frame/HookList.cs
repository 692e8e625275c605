using System.Runtime.CompilerServices;

namespace Stage;

/// <summary>
/// One of the calls that a frame makes. A struct, so that the loop over all components is compiled for it.
/// </summary>
internal interface IHook
{
    void Call(ScriptComponent component);
}

/// <summary>A component's one-based index in each <see cref="HookList"/>, or 0 if it is not in that list.</summary>
[InlineArray(7)]
internal struct HookIndices
{
    private int first;
}

/// <summary>
/// Components in the order they were added. Adding and removing take constant time and are allowed during iteration; a
/// component added then is first called in the next iteration.
/// </summary>
/// <param name="number">Which of a component's <see cref="HookIndices"/> belongs to this list.</param>
internal sealed class HookList(int number)
{
    private ScriptComponent?[] components = new ScriptComponent?[16];
    private int count;
    private int gaps;
    private int passes;

    public bool IsEmpty => count == gaps;

    public void Add(ScriptComponent component)
    {
        if (component.HookIndices[number] > 0)
            return;
        if (count == components.Length && gaps > count / 2)
            CloseGaps();
        if (count == components.Length)
            Array.Resize(ref components, count * 2);
        components[count++] = component;
        component.HookIndices[number] = count;
    }

    public void Remove(ScriptComponent component)
    {
        if (component.HookIndices[number] == 0)
            return;
        components[component.HookIndices[number] - 1] = null;
        component.HookIndices[number] = 0;
        gaps++;
    }

    /// <summary>An error in one call is logged and does not stop the others.</summary>
    public void Run<T>(T hook)
        where T : struct, IHook
    {
        CloseGaps();
        passes++;
        for (int at = 0, end = count; at < end; at++)
            try
            {
                RunFrom(ref at, end, hook);
            }
            catch (Exception error)
            {
                DebugLog.Exception(error, components[at]);
            }
        passes--;
    }

    private void RunFrom<T>(ref int at, int end, T hook)
        where T : struct, IHook
    {
        for (int i = at; i < end; i++)
        {
            ScriptComponent? component = components[at = i];
            if (!ReferenceEquals(component, null))
                hook.Call(component);
        }
        at = end;
    }

    private void CloseGaps()
    {
        if (gaps == 0 || passes > 0)
            return;
        int kept = 0;
        foreach (ScriptComponent? component in components.AsSpan(0, count))
        {
            if (ReferenceEquals(component, null))
                continue;
            components[kept++] = component;
            component.HookIndices[number] = kept;
        }
        Array.Clear(components, kept, count - kept);
        (count, gaps) = (kept, 0);
    }
}
