using System.Collections;

namespace LuaRuntime;

/// <summary>Which types are registered. An object of any other type is seen as one of its nearest registered base.</summary>
internal sealed class ScriptClasses(LuaState state)
{
    private readonly List<Type> types = [];
    private readonly Dictionary<Type, int> numbers = [];
    private readonly Dictionary<Type, int> shared = [];
    private readonly Dictionary<Type, int> nearest = [];
    private readonly Dictionary<Type, Action<ScriptRegistry>> waiting = [];

    public int Number(Type type)
    {
        if (numbers.TryGetValue(type, out int number)) return number;
        types.Add(type);
        return numbers[type] = types.Count;
    }

    public Type Type(int number) => types[number - 1];

    /// <summary>From now on objects of this type share the held table.</summary>
    public void Add(Type type, int table)
    {
        shared[type] = table;
        nearest.Clear();
    }

    /// <summary>The table that objects of this type share with those of its nearest registered base.</summary>
    public int Shared(Type type) => nearest.TryGetValue(type, out int table) ? table : nearest[type] = shared[Nearest(type)];

    /// <summary>The number of this type or its nearest registered base; none for no base.</summary>
    public int? Registered(int number) => Type(number) is var type && type != typeof(object) ? Number(Nearest(type)) : shared.ContainsKey(type) ? number : null;

    private Type Nearest(Type type)
    {
        for (Type? t = type; t != null && t != typeof(object); t = t.BaseType)
        {
            if (IsReady(t)) return t;
            if (t.IsGenericType && IsReady(t.GetGenericTypeDefinition())) return t.GetGenericTypeDefinition();
        }
        return typeof(IEnumerator).IsAssignableFrom(type) && IsReady(typeof(IEnumerator)) ? typeof(IEnumerator) : typeof(object);
    }

    private bool IsReady(Type type)
    {
        if (waiting.ContainsKey(type)) state.Library.OpenLazy(Number(type));
        return shared.ContainsKey(type);
    }

    public bool AddLazy(Type type, Action<ScriptRegistry> register) => waiting.TryAdd(type, register);

    public void Open(int number)
    {
        if (waiting.Remove(Type(number), out var register)) register(new ScriptRegistry(state));
    }
}
