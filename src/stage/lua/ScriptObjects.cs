using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Stage;

namespace LuaRuntime;

/// <summary>
/// The C# objects that scripts hold. Each appears as one userdata, the same every time it is pushed, and is kept alive
/// until Lua collects that userdata.
/// </summary>
internal sealed unsafe class ScriptObjects
{
    /// <summary>The content of the userdata. The mark distinguishes it from the userdata of native modules.</summary>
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
        // A weak table from slot to userdata.
        Interpreter.NewTable(stack, 1024, 0);
        Interpreter.NewTable(stack, 0, 1);
        Interpreter.Push(stack, "__mode"u8);
        Interpreter.Push(stack, "v"u8);
        Interpreter.RawSet(stack, -3);
        Interpreter.SetMetatable(stack, -2);
        values = Interpreter.Hold(stack, Interpreter.Registry);
    }

    public int Count => used - free.Count;

    /// <summary>The object behind a userdata, or null for any other value.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public object? At(nint stack, int position)
    {
        Link* link = (Link*)StackSlots.Memory(stack, position, sizeof(Link));
        return link == null || link->Mark != OurMark ? null : In(link->Slot);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private object? In(int slot) => objects[slot] is DestroyedObject destroyed ? destroyed.Object : objects[slot];

    /// <summary>
    /// Scans this many slots, continuing from the last call, and weakens the references to destroyed objects.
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

    /// <summary>Pushes nil for null and for a destroyed object.</summary>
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
            // Lua has collected the old userdata but not finalized it yet; its finalizer will free the old slot.
            Interpreter.Pop(stack);
        }
        int shared = state.Classes.MetatableOf(value.GetType());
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

    /// <summary>Called by Lua's __gc when a userdata is collected.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    public static int Finalized(nint stack)
    {
        Link* link = (Link*)Interpreter.ToObject(stack, 1);
        ScriptObjects held = LuaState.Of(stack).Objects;
        if (held.At(stack, 1) is null)
            return 0;
        held.Drop(link->Slot);
        // Another finalizer may still reach this userdata after the slot has been reused.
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
