namespace LuaRuntime;

/// <summary>The steps in which the script API is registered into a state. Modules and classes nest like brackets; what is registered
/// goes into the innermost open one.</summary>
public sealed unsafe class ScriptRegistry(LuaState state)
{
    private ClassLibrary Library => state.Library;

    public LuaState State => state;

    /// <summary>Registers the whole script API into a state and feeds <see cref="DelegateFactory"/>. The program sets it, since the
    /// API lies above everything that it offers.</summary>
    public static Action<LuaState>? Api { get; set; }

    /// <summary>No name: the global table. A table that already stands under the name in the open module is used again.</summary>
    public void BeginModule(string? name) => Library.BeginModule(name);
    public void EndModule() => Library.Close();

    /// <summary>The base is linked by its type, whenever that arrives. Without a name the class's simple name counts. Every class
    /// has "__tostring"; one of stage objects, or of a type with an equality operator, also "__eq".</summary>
    public void BeginClass(Type type, Type? baseType, string? name = null)
    {
        ScriptClasses classes = state.Classes;
        int? baseNumber = baseType is null ? null : classes.Number(baseType);
        classes.Add(type, Library.BeginClass(name ?? type.Name.Split('`')[0], TypeNames.Of(type), classes.Number(type), baseNumber));
        Function("__tostring", static s =>
        {
            Script.Push(s, Script.To<object?>(s, 1)?.ToString() ?? "");
            return 1;
        });
        if (typeof(Stage.StageObject).IsAssignableFrom(type) || type.GetMethod("op_Equality") != null)
            Function("__eq", static s =>
            {
                Script.Push(s, Equals(Script.To<object?>(s, 1), Script.To<object?>(s, 2)));
                return 1;
            });
    }

    public void EndClass() => Library.Close();

    /// <summary>A table with one read-only variable per value, and "IntToEnum".</summary>
    public void Enumeration(Type type) => Library.Enumeration(type.Name, TypeNames.Of(type), state.Classes.Number(type));

    public void BeginLibrary(string name) => Library.BeginClass(name, name, null, null);
    public void EndLibrary() => Library.Close();

    /// <summary>A generated wrapper; what it throws is a script error.</summary>
    public void Function(string name, delegate*<nint, int> function) => Library.Register(name, function);
    /// <summary>A function written by hand; what it throws is a script error.</summary>
    public void Function(string name, ScriptFunction function) => Library.Register(name, function);

    /// <summary>No setter: read-only. A getter finds the object at 1 (nil, for a static variable); a setter also the value at 2. One of
    /// a static variable calls <see cref="Script.Count"/> first.</summary>
    public void Variable(string name, delegate*<nint, int> getter, delegate*<nint, int> setter) => Library.Variable(name, getter, setter);
    public void Variable(string name, ScriptFunction getter, ScriptFunction? setter = null) => Library.Variable(name, getter, setter);
    public void Constant(string name, double value) => Library.Constant(name, value);
    /// <summary>The function "get_Item" (object, key), and the read-only variable "this": indexing its value calls that function.</summary>
    public void Indexer(delegate*<nint, int> get) => Library.Indexer(get);
    /// <summary>What indexing an object by a number does.</summary>
    internal void Items(ScriptFunction get, ScriptFunction set) => Library.Items(get, set);

    /// <summary>A class that is registered when first required, indexed or pushed. Its module is open already then. A type that is
    /// waiting or known stays as it is.</summary>
    public void Lazy(string dottedName, Type type, Action<ScriptRegistry> register)
    {
        if (state.Classes.AddLazy(type, register)) Library.Lazy(dottedName, state.Classes.Number(type));
    }
}
