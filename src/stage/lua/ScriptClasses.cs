using System.Collections;

namespace LuaRuntime;

/// <summary>
/// The registered types, which the prelude knows by number. An object of any other type is presented as its nearest
/// registered base class.
/// </summary>
internal sealed class ScriptClasses(LuaState state)
{
    private readonly List<Type> types = [];
    private readonly Dictionary<Type, int> numbers = [];
    private readonly Dictionary<nint, Type> byTable = [];
    private readonly HashSet<Type> withTable = [];
    private readonly Dictionary<Type, int> shared = [];
    private readonly Dictionary<Type, int> nearest = [];
    private readonly Dictionary<Type, Action<ScriptRegistry>> waiting = [];

    public int Number(Type type)
    {
        if (numbers.TryGetValue(type, out int number))
            return number;
        types.Add(type);
        return numbers[type] = types.Count;
    }

    public Type Type(int number) => types[number - 1];

    /// <summary>Records the address of the table that stands for a class or enumeration in scripts.</summary>
    public void AddTable(Type type, nint table)
    {
        byTable[table] = type;
        withTable.Add(type);
    }

    public bool HasTable(Type type) => withTable.Contains(type) || waiting.ContainsKey(type);

    /// <summary>The type whose table has this address, or null for any other table.</summary>
    public Type? TypeOfTable(nint table) => byTable.GetValueOrDefault(table);

    /// <summary>Sets the metatable, by its registry index, that objects of this type get from now on.</summary>
    public void AddMetatable(Type type, int table)
    {
        shared[type] = table;
        nearest.Clear();
    }

    /// <summary>The metatable for objects of this type: that of its nearest registered base class.</summary>
    public int MetatableOf(Type type) =>
        nearest.TryGetValue(type, out int table) ? table : nearest[type] = shared[Nearest(type)];

    /// <summary>The number of this type or of its nearest registered base.</summary>
    public int NearestRegistered(int number) => Number(Nearest(Type(number)));

    /// <summary>Returns false if the type is already registered or pending.</summary>
    public bool AddLazy(Type type, Action<ScriptRegistry> register) =>
        !withTable.Contains(type) && waiting.TryAdd(type, register);

    public void Open(int number)
    {
        if (waiting.Remove(Type(number), out var register))
            register(new ScriptRegistry(state));
    }

    private Type Nearest(Type type)
    {
        for (Type? level = type; level != null && level != typeof(object); level = level.BaseType)
        {
            if (IsReady(level))
                return level;
            if (level.IsGenericType && IsReady(level.GetGenericTypeDefinition()))
                return level.GetGenericTypeDefinition();
        }
        return type.IsAssignableTo(typeof(IEnumerator)) ? typeof(IEnumerator)
            : type.IsAssignableTo(typeof(IEnumerable)) ? typeof(IEnumerable)
            : typeof(object);
    }

    private bool IsReady(Type type)
    {
        if (waiting.ContainsKey(type))
            state.Prelude.Call(PreludeFunction.OpenLazy, Number(type));
        return shared.ContainsKey(type);
    }
}
