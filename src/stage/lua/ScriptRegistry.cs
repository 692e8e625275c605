using System.Reflection;
using Stage;

namespace LuaRuntime;

/// <summary>
/// Registers the script API in a state. Modules and classes nest like brackets; members go into the innermost open one.
/// </summary>
public sealed unsafe class ScriptRegistry(LuaState state)
{
    /// <summary>Stands for the number of a function's results when that varies.</summary>
    public const int AnyResults = -1;

    /// <summary>
    /// Registers the whole script API in a state and fills <see cref="DelegateFactory"/>. The program sets it, because
    /// the API depends on everything that it offers.
    /// </summary>
    [PerProcess]
    public static Action<LuaState>? Api { get; set; }

    private Prelude Prelude => state.Prelude;
    private ScriptClasses Classes => state.Classes;

    /// <summary>Opens a module; null opens the global table. An existing table of that name is reused.</summary>
    public void BeginModule(string? name) => Prelude.Call(PreludeFunction.BeginModule, [name]);

    public void EndModule() => Prelude.Call(PreludeFunction.Close);

    /// <summary>
    /// Opens a class. Its base may be registered later. The name defaults to the type's simple name. Every class gets
    /// "__tostring", and one with an equality operator, as stage objects have, also "__eq".
    /// </summary>
    public void BeginClass(Type type, Type? baseType, string? name = null)
    {
        bool hasEquality =
            type.IsAssignableTo(typeof(Stage.StageObject))
            || type.GetMember(
                "op_Equality",
                MemberTypes.Method,
                BindingFlags.Public | BindingFlags.Static | BindingFlags.FlattenHierarchy
            ).Length > 0;
        using ScriptResults tables = Prelude.Ask(
            PreludeFunction.BeginClass,
            2,
            name ?? type.Name.Split('`')[0],
            TypeNames.Of(type),
            Classes.Number(type),
            baseType is null ? null : Classes.Number(baseType),
            hasEquality
        );
        Classes.AddTable(type, Interpreter.ToPointer(tables.Stack, tables.First));
        Classes.AddMetatable(type, Interpreter.Hold(tables.Stack, Interpreter.Registry));
    }

    public void EndClass() => EndModule();

    /// <summary>A table with one read-only variable per value, and "IntToEnum".</summary>
    public void Enumeration(Type type)
    {
        using ScriptResults table = Prelude.Ask(
            PreludeFunction.Enumeration,
            1,
            type.Name,
            TypeNames.Of(type),
            Classes.Number(type)
        );
        Classes.AddTable(type, Interpreter.ToPointer(table.Stack, table.First));
    }

    public void BeginLibrary(string name) => Prelude.Call(PreludeFunction.BeginClass, name, name);

    public void EndLibrary() => EndModule();

    /// <summary>
    /// A generated wrapper; what it throws is a script error. One that always has no result, or always one, is called
    /// faster.
    /// </summary>
    public void Function(string name, delegate* <nint, int> function, int results = AnyResults) =>
        Prelude.Call(PreludeFunction.Register, name, (nint)function, results);

    /// <summary>A function written by hand; what it throws is a script error.</summary>
    public void Function(string name, ScriptFunction function) =>
        Prelude.Call(PreludeFunction.Register, name, function);

    /// <summary>
    /// Without a setter the variable is read-only. Accessors find the object at position 1 (any value for a static
    /// variable), and a setter finds the new value at 2.
    /// </summary>
    public void Variable(string name, delegate* <nint, int> getter, delegate* <nint, int> setter) =>
        Prelude.Call(PreludeFunction.Variable, name, (nint)getter, setter == null ? null : (nint)setter);

    public void Variable(string name, ScriptFunction getter, ScriptFunction? setter = null) =>
        Prelude.Call(PreludeFunction.Variable, name, getter, setter);

    public void Constant(string name, double value) => Prelude.Call(PreludeFunction.Constant, name, value);

    /// <summary>
    /// The function "get_Item" (object, key), and the read-only variable "this": indexing its value calls that
    /// function.
    /// </summary>
    public void Indexer(delegate* <nint, int> get) => Prelude.Call(PreludeFunction.Indexer, (nint)get);

    /// <summary>Sets the accessors for indexing an object with a number.</summary>
    internal void Items(ScriptFunction get, ScriptFunction set) => Prelude.Call(PreludeFunction.Items, get, set);

    /// <summary>
    /// Adds a class to the open module that is registered when it is first required, indexed or pushed. A type that is
    /// already registered or pending is left as it is.
    /// </summary>
    public void Lazy(string module, string name, Type type, Action<ScriptRegistry> register)
    {
        if (Classes.AddLazy(type, register))
            Prelude.Call(PreludeFunction.Lazy, module, name, Classes.Number(type));
    }
}
