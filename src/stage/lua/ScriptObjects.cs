using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Stage;

namespace LuaRuntime;

/// <summary>
/// The program's objects that scripts hold. A script sees each as a value of its own, the same one every time; the
/// object is kept until the scripts' collector drops that value.
/// </summary>
internal sealed unsafe class ScriptObjects
{
    /// <summary>What lies in the script's value. The mark tells it from the values of native modules.</summary>
    private struct Link
    {
        public ulong Mark;
        public int Slot;
    }

    private const ulong OurMark = 0x53_74_61_67_65_4c_69_6eUL;

    private readonly LuaState state;
    private readonly Dictionary<object, int> slots = new(ReferenceEqualityComparer.Instance);
    private readonly int values;
    private readonly Stack<int> free = [];
    private object?[] objects = new object?[1024];
    private int used;
    private int swept;

    public ScriptObjects(LuaState state)
    {
        this.state = state;
        nint stack = state.Handle;
        // Slot to script value, without keeping the value alive.
        Interpreter.NewTable(stack, 1024, 0);
        Interpreter.NewTable(stack, 0, 1);
        Interpreter.Push(stack, "__mode"u8);
        Interpreter.Push(stack, "v"u8);
        Interpreter.RawSet(stack, -3);
        Interpreter.SetMetatable(stack, -2);
        values = Interpreter.Hold(stack, Interpreter.Registry);
    }

    public int Count => used - free.Count;

    /// <summary>The object behind a value; none for any other value.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public object? At(nint stack, int position)
    {
        Link* link = (Link*)StackSlots.Memory(stack, position, sizeof(Link));
        return link == null || link->Mark != OurMark ? null : In(link->Slot);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private object? In(int slot) => objects[slot] is DestroyedObject destroyed ? destroyed.Object : objects[slot];

    /// <summary>
    /// Looks at so many slots, going on from the last time, and lets go of the destroyed objects in them.
    /// </summary>
    public void ReleaseDestroyed(int count)
    {
        for (count = Math.Min(count, used); count > 0; count--)
        {
            swept = (swept + 1) % used;
            if (objects[swept] is not StageObject { IsDestroyed: true } destroyed)
                continue;
            slots.Remove(destroyed);
            objects[swept] = new DestroyedObject(destroyed);
        }
    }

    /// <summary>Nil for none and for a destroyed one.</summary>
    public void Push(nint stack, object? value)
    {
        if (value is null or StageObject { IsDestroyed: true })
        {
            Interpreter.PushNil(stack);
            return;
        }
        bool hasIdentity = value is not ValueType || value is Enum;
        if (hasIdentity && slots.TryGetValue(value, out int slot))
        {
            Interpreter.RawGet(stack, Interpreter.Registry, values);
            Interpreter.RawGet(stack, -1, slot);
            Interpreter.Remove(stack, -2);
            if (Interpreter.Kind(stack, -1) == LuaKind.Object)
                return;
            // The scripts dropped the value, and its end is still to come: that one frees the old slot.
            Interpreter.Pop(stack);
        }
        int shared = state.Classes.Shared(value.GetType());
        slot = Take(value);
        if (hasIdentity)
            slots[value] = slot;
        Link* link = (Link*)Interpreter.NewObject(stack, sizeof(Link));
        link->Mark = OurMark;
        link->Slot = slot;
        Interpreter.RawGet(stack, Interpreter.Registry, shared);
        Interpreter.SetMetatable(stack, -2);
        if (!hasIdentity)
            return;
        Interpreter.RawGet(stack, Interpreter.Registry, values);
        Interpreter.Copy(stack, -2);
        Interpreter.RawSet(stack, -2, slot);
        Interpreter.Pop(stack);
    }

    private int Take(object value)
    {
        if (!free.TryPop(out int slot))
            slot = used++;
        if (slot == objects.Length)
            Array.Resize(ref objects, slot * 2);
        objects[slot] = value;
        return slot;
    }

    /// <summary>The collector's last word on a value.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    public static int Collected(nint stack)
    {
        Link* link = (Link*)Interpreter.ToObject(stack, 1);
        ScriptObjects held = LuaState.Of(stack).Objects;
        if (held.At(stack, 1) is null)
            return 0;
        held.Drop(link->Slot);
        // Another finaliser may still find the value, when the slot has another object.
        link->Mark = 0;
        return 0;
    }

    private void Drop(int slot)
    {
        object value = objects[slot]!;
        if (slots.TryGetValue(value, out int current) && current == slot)
            slots.Remove(value);
        objects[slot] = null;
        free.Push(slot);
    }
}
