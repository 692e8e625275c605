using System.Reflection;
using Stage;

namespace LuaRuntime;

/// <summary>
/// A structure that has only public fields, and no class in scripts, is a table of those fields there. Scripts may
/// leave out fields.
/// </summary>
internal static class Record<T>
    where T : struct
{
    /// <summary>Empty if the structure is no record.</summary>
    [PerProcess]
    private static readonly Dictionary<string, FieldInfo> Fields = FindFields();

    public static bool IsTable(LuaState state) => Fields.Count > 0 && !state.Classes.HasTable(typeof(T));

    /// <summary>Returns false for a table with another key, or with a value of the wrong type.</summary>
    public static bool Read(nint stack, int position, out T value)
    {
        object record = new T();
        bool fits = true;
        int table = Interpreter.Absolute(stack, position);
        for (Interpreter.PushNil(stack); fits && Interpreter.Next(stack, table) != 0; Interpreter.Pop(stack))
        {
            fits =
                Interpreter.Kind(stack, -2) == LuaKind.Text
                && Fields.TryGetValue(Script.To<string>(stack, -2), out FieldInfo? field)
                && Conversions.For(field.FieldType).ReadAny(stack, -1, out object? part)
                && Set(field, record, part);
        }
        if (!fits)
            Interpreter.Pop(stack);
        value = (T)record;
        return fits;
    }

    public static void Push(nint stack, T value)
    {
        Interpreter.NewTable(stack, 0, Fields.Count);
        foreach (var (name, field) in Fields)
        {
            if (field.GetValue(value) is not { } part)
                continue;
            Interpreter.Push(stack, name);
            Conversions.For(field.FieldType).PushAny(stack, part);
            Interpreter.RawSet(stack, -3);
        }
    }

    private static bool Set(FieldInfo field, object record, object? part)
    {
        field.SetValue(record, part);
        return true;
    }

    private static Dictionary<string, FieldInfo> FindFields()
    {
        FieldInfo[] all = typeof(T).GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic);
        return all.All(field => field.IsPublic) ? all.ToDictionary(field => field.Name) : [];
    }
}
