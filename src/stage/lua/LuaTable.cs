namespace LuaRuntime;

/// <summary>
/// A Lua table. Reading a field respects the metatable, and an error there counts as a missing field. After the state
/// is closed or the table released, reads return null and writes do nothing.
/// </summary>
public sealed class LuaTable : LuaReference
{
    internal LuaTable(LuaState state, int reference)
        : base(state, reference) { }

    /// <summary>A new reference to the same table, which must be disposed of separately.</summary>
    public LuaTable Share() => new(State, HoldAgain());

    public object? this[string key]
    {
        get => Get<object>(key);
        set => Set(key, value);
    }

    public object? this[int index]
    {
        get
        {
            if (!IsAlive)
                return null;
            nint stack = Push(out int top);
            Interpreter.RawGet(stack, -1, index);
            return Finish<object>(stack, top);
        }
        set
        {
            if (!IsAlive)
                return;
            nint stack = Push(out int top);
            Script.Push(stack, value);
            Interpreter.RawSet(stack, -2, index);
            State.Leave(stack, top);
        }
    }

    /// <summary>The default when the field is missing or of another type.</summary>
    public T? Get<T>(string key)
    {
        if (!IsAlive)
            return default;
        nint stack = Field(key, out int top);
        return Finish<T>(stack, top);
    }

    public void Set<T>(string key, T value)
    {
        if (!IsAlive)
            return;
        State.Prelude.Begin(PreludeFunction.Set).With(this).With(key).With(value).EndOrThrow();
    }

    /// <summary>Sets a field without consulting the metatable.</summary>
    public void RawSet<T>(string key, T value)
    {
        if (!IsAlive)
            return;
        nint stack = Push(out int top);
        Interpreter.Push(stack, key);
        Script.Push(stack, value);
        Interpreter.RawSet(stack, -3);
        State.Leave(stack, top);
    }

    /// <summary>Reads a field without consulting the metatable.</summary>
    public object? RawGet(string key)
    {
        if (!IsAlive)
            return null;
        nint stack = Push(out int top);
        Interpreter.Push(stack, key);
        Interpreter.RawGet(stack, -2);
        return Finish<object>(stack, top);
    }

    /// <summary>Returns null if the field is missing or not a function.</summary>
    public LuaFunction? GetFunction(string key) => Get<LuaFunction>(key);

    /// <summary>The length of the table's sequence, as Lua's # gives it.</summary>
    public int Length
    {
        get
        {
            if (!IsAlive)
                return 0;
            nint stack = Push(out int top);
            int length = Interpreter.Length(stack, -1);
            State.Leave(stack, top);
            return length;
        }
    }

    /// <summary>Copies the table's sequence. An item of another type is an error.</summary>
    public T[] ToArray<T>()
    {
        if (!IsAlive)
            return [];
        nint stack = Push(out int top);
        try
        {
            return Items.Read<T>(stack, top + 1, Interpreter.Length(stack, top + 1))
                ?? throw new LuaException($"the table has items that are no {Conversion<T>.Of.Name}");
        }
        finally
        {
            State.Leave(stack, top);
        }
    }

    public Dictionary<object, object?> ToDictionary()
    {
        Dictionary<object, object?> fields = [];
        if (!IsAlive)
            return fields;
        nint stack = Push(out int top);
        for (Interpreter.PushNil(stack); Interpreter.Next(stack, top + 1) != 0; Interpreter.Pop(stack))
            if (Script.To<object?>(stack, -2) is { } key)
                fields[key] = Script.To<object?>(stack, -1);
        State.Leave(stack, top);
        return fields;
    }

    private nint Push(out int top)
    {
        nint stack = State.Running;
        top = Interpreter.Top(stack);
        Interpreter.RawGet(stack, Interpreter.Registry, Reference);
        return stack;
    }

    /// <summary>Pushes the field's value.</summary>
    private nint Field(string key, out int top)
    {
        nint stack = Push(out top);
        Interpreter.Push(stack, key);
        Interpreter.RawGet(stack, -2);
        if (
            Interpreter.Kind(stack, -1) == LuaKind.Nil
            && Interpreter.GetMetatable(stack, top + 1) != 0
            && State.Prelude.Begin(PreludeFunction.Get).With(this).With(key).Run(1) is not null
        )
            Interpreter.PushNil(stack);
        return stack;
    }

    private T? Finish<T>(nint stack, int top)
    {
        T? value = Conversion<T>.Of.Read(stack, -1, out T found) ? found : default;
        State.Leave(stack, top);
        return value;
    }
}
