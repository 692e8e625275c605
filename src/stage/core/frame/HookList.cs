using System.Runtime.CompilerServices;

namespace Stage;

/// <summary>
/// One of the calls that a frame makes. A struct, so that the loop over all components is compiled for it.
/// </summary>
internal interface IHook
{
    void Call(ScriptComponent component);
}

/// <summary>Where a component stands in each <see cref="HookList"/>, counted from 1; 0: not in that list.</summary>
[InlineArray(7)]
internal struct HookPlaces
{
    private int first;
}

/// <summary>
/// Components in the order in which they joined. Joining and leaving take constant time and are allowed during a pass;
/// who joins then takes part from the next one on.
/// </summary>
/// <param name="number">Which of a component's <see cref="HookPlaces"/> belongs to this list.</param>
internal sealed class HookList(int number)
{
    private ScriptComponent?[] components = new ScriptComponent?[16];
    private int count;
    private int gaps;
    private int passes;

    public bool IsEmpty => count == gaps;

    public void Add(ScriptComponent component)
    {
        if (component.Places[number] > 0)
            return;
        if (count == components.Length && gaps > count / 2)
            CloseGaps();
        if (count == components.Length)
            Array.Resize(ref components, count * 2);
        components[count++] = component;
        component.Places[number] = count;
    }

    public void Remove(ScriptComponent component)
    {
        if (component.Places[number] == 0)
            return;
        components[component.Places[number] - 1] = null;
        component.Places[number] = 0;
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
            component.Places[number] = kept;
        }
        Array.Clear(components, kept, count - kept);
        (count, gaps) = (kept, 0);
    }
}
