namespace LuaRuntime;

/// <summary>Reads Lua tables as C# collections. A table with a metatable does not count as a list.</summary>
internal static class Items
{
    public static bool IsPlain(nint stack, int position)
    {
        if (Interpreter.Kind(stack, position) != LuaKind.Table)
            return false;
        if (Interpreter.GetMetatable(stack, position) == 0)
            return true;
        Interpreter.Pop(stack);
        return false;
    }

    /// <summary>Reads the first items of the table. Returns null if one of them has the wrong type.</summary>
    public static T[]? Read<T>(nint stack, int position, int count)
    {
        T[] items = new T[count];
        for (int i = 0; i < count; i++)
        {
            Interpreter.RawGet(stack, position, i + 1);
            bool isRead = Conversion<T>.Of.Read(stack, -1, out items[i]);
            Interpreter.Pop(stack);
            if (!isRead)
                return null;
        }
        return items;
    }

    public static bool Fit<T>(nint stack, int position)
    {
        bool fits = true;
        for (int i = 1, count = Interpreter.Length(stack, position); i <= count && fits; i++)
        {
            Interpreter.RawGet(stack, position, i);
            fits = Conversion<T>.Of.Fits(stack, -1);
            Interpreter.Pop(stack);
        }
        return fits;
    }
}

/// <summary>
/// Converts arrays, lists and their interfaces. It accepts such an object, or a table of fitting items, which is
/// copied.
/// </summary>
internal sealed class SequenceConversion<TSequence, TItem> : ObjectConversion<TSequence>
    where TSequence : class
{
    public override bool Fits(nint stack, int position) =>
        Items.IsPlain(stack, position) ? Items.Fit<TItem>(stack, position) : base.Fits(stack, position);

    public override bool Read(nint stack, int position, out TSequence? value)
    {
        if (!Items.IsPlain(stack, position))
            return base.Read(stack, position, out value);
        TItem[]? items = Items.Read<TItem>(stack, position, Interpreter.Length(stack, position));
        value = items is null ? null : items as TSequence ?? new List<TItem>(items) as TSequence;
        return value is not null;
    }
}

/// <summary>
/// Converts dictionaries. It accepts such an object, or a table of fitting keys and values, which is copied.
/// </summary>
internal sealed class DictionaryConversion<K, V> : ObjectConversion<Dictionary<K, V>>
    where K : notnull
{
    public override bool Fits(nint stack, int position) => Read(stack, position, out _);

    public override bool Read(nint stack, int position, out Dictionary<K, V>? value)
    {
        if (!Items.IsPlain(stack, position))
            return base.Read(stack, position, out value);
        value = [];
        int table = Interpreter.Absolute(stack, position);
        for (Interpreter.PushNil(stack); Interpreter.Next(stack, table) != 0; Interpreter.Pop(stack))
        {
            if (
                !Conversion<K>.Of.Read(stack, -2, out K key)
                || key is null
                || !Conversion<V>.Of.Read(stack, -1, out V item)
            )
            {
                Interpreter.Pop(stack, 2);
                value = null;
                return false;
            }
            value[key] = item;
        }
        return true;
    }
}
