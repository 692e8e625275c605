namespace LuaRuntime;

/// <summary>Reads script tables as the program's collections. A table with a class is no list.</summary>
internal static class Items
{
    public static bool Fit<T>(nint stack, int position)
    {
        if (!IsPlain(stack, ref position)) return false;
        bool fits = true;
        for (int i = 1, count = Interpreter.Length(stack, position); i <= count && fits; i++)
        {
            Interpreter.RawGet(stack, position, i);
            fits = Conversion<T>.Of.Fits(stack, -1);
            Interpreter.Pop(stack);
        }
        return fits;
    }

    public static T[]? Read<T>(nint stack, int position) => IsPlain(stack, ref position) ? ReadAll<T>(stack, position) : null;

    public static T[]? ReadAll<T>(nint stack, int position)
    {
        T[] items = new T[Interpreter.Length(stack, position)];
        for (int i = 0; i < items.Length; i++)
        {
            Interpreter.RawGet(stack, position, i + 1);
            bool isRead = Conversion<T>.Of.Read(stack, -1, out items[i]);
            Interpreter.Pop(stack);
            if (!isRead) return null;
        }
        return items;
    }

    public static bool IsPlain(nint stack, ref int position)
    {
        if (position < 0) position += Interpreter.Top(stack) + 1;
        if (Interpreter.Kind(stack, position) != LuaKind.Table) return false;
        if (Interpreter.GetMetatable(stack, position) == 0) return true;
        Interpreter.Pop(stack);
        return false;
    }
}

internal sealed class ArrayConversion<T> : Conversion<T[]?>
{
    public override bool Fits(nint stack, int position) =>
        Interpreter.Kind(stack, position) == LuaKind.Nil || LuaState.Of(stack).Objects.At(stack, position) is T[] || Items.Fit<T>(stack, position);

    public override bool Read(nint stack, int position, out T[]? value)
    {
        value = LuaState.Of(stack).Objects.At(stack, position) as T[] ?? Items.Read<T>(stack, position);
        return value is not null || Interpreter.Kind(stack, position) == LuaKind.Nil;
    }

    public override void Push(nint stack, T[]? value) => LuaState.Of(stack).Objects.Push(stack, value);
}

internal sealed class ListConversion<T> : Conversion<List<T>?>
{
    public override bool Fits(nint stack, int position) =>
        Interpreter.Kind(stack, position) == LuaKind.Nil || LuaState.Of(stack).Objects.At(stack, position) is List<T> || Items.Fit<T>(stack, position);

    public override bool Read(nint stack, int position, out List<T>? value)
    {
        value = LuaState.Of(stack).Objects.At(stack, position) as List<T>;
        if (value is null && Items.Read<T>(stack, position) is { } items) value = [.. items];
        return value is not null || Interpreter.Kind(stack, position) == LuaKind.Nil;
    }

    public override void Push(nint stack, List<T>? value) => LuaState.Of(stack).Objects.Push(stack, value);
}

internal sealed class DictionaryConversion<K, V> : Conversion<Dictionary<K, V>?> where K : notnull
{
    public override bool Fits(nint stack, int position) => Read(stack, position, out _);

    public override bool Read(nint stack, int position, out Dictionary<K, V>? value)
    {
        value = LuaState.Of(stack).Objects.At(stack, position) as Dictionary<K, V>;
        if (value is not null || Interpreter.Kind(stack, position) == LuaKind.Nil) return true;
        if (!Items.IsPlain(stack, ref position)) return false;
        value = [];
        int top = Interpreter.Top(stack);
        for (Interpreter.PushNil(stack); Interpreter.Next(stack, position) != 0; Interpreter.Pop(stack))
        {
            if (Conversion<K>.Of.Read(stack, -2, out K key) && Conversion<V>.Of.Read(stack, -1, out V item)) { value[key] = item; continue; }
            Interpreter.SetTop(stack, top);
            value = null;
            return false;
        }
        return true;
    }

    public override void Push(nint stack, Dictionary<K, V>? value) => LuaState.Of(stack).Objects.Push(stack, value);
}
