using System.Reflection;
using Stage;

namespace LuaRuntime;

/// <summary>
/// The steps in which the script API is registered into a state. Modules and classes nest like brackets; what is
/// registered goes into the innermost open one.
/// </summary>
public sealed unsafe class ScriptRegistry(LuaState state)
{
    /// <summary>In place of the number of a function's results, where that is not always the same.</summary>
    public const int AnyResults = -1;

    /// <summary>
    /// Registers the whole script API into a state and feeds <see cref="DelegateFactory"/>. The program sets it, since
    /// the API lies above everything that it offers.
    /// </summary>
    [PerProcess]
    public static Action<LuaState>? Api { get; set; }

    private Prelude Prelude => state.Prelude;
    private ScriptClasses Classes => state.Classes;

    /// <summary>
    /// No name: the global table. A table that already stands under the name in the open module is used again.
    /// </summary>
    public void BeginModule(string? name) => Prelude.Call(Offer.BeginModule, [name]);

    public void EndModule() => Prelude.Call(Offer.Close);

    /// <summary>
    /// The base is linked by its type, whenever that arrives. Without a name the class's simple name counts. Every
    /// class has "__tostring"; one with an equality operator, as stage objects have, also "__eq".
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
            Offer.BeginClass,
            2,
            name ?? type.Name.Split('`')[0],
            TypeNames.Of(type),
            Classes.Number(type),
            baseType is null ? null : Classes.Number(baseType),
            hasEquality
        );
        Classes.AddTable(type, Interpreter.ToPointer(tables.Stack, tables.First));
        Classes.AddShared(type, Interpreter.Hold(tables.Stack, Interpreter.Registry));
    }

    public void EndClass() => EndModule();

    /// <summary>A table with one read-only variable per value, and "IntToEnum".</summary>
    public void Enumeration(Type type)
    {
        using ScriptResults table = Prelude.Ask(
            Offer.Enumeration,
            1,
            type.Name,
            TypeNames.Of(type),
            Classes.Number(type)
        );
        Classes.AddTable(type, Interpreter.ToPointer(table.Stack, table.First));
    }

    public void BeginLibrary(string name) => Prelude.Call(Offer.BeginClass, name, name);

    public void EndLibrary() => EndModule();

    /// <summary>
    /// A generated wrapper; what it throws is a script error. One that always has no result, or always one, is called
    /// faster.
    /// </summary>
    public void Function(string name, delegate* <nint, int> function, int results = AnyResults) =>
        Prelude.Call(Offer.Register, name, (nint)function, results);

    /// <summary>A function written by hand; what it throws is a script error.</summary>
    public void Function(string name, ScriptFunction function) => Prelude.Call(Offer.Register, name, function);

    /// <summary>
    /// No setter: read-only. A getter finds the object at 1 (anything, for a static variable); a setter also the value
    /// at 2.
    /// </summary>
    public void Variable(string name, delegate* <nint, int> getter, delegate* <nint, int> setter) =>
        Prelude.Call(Offer.Variable, name, (nint)getter, setter == null ? null : (nint)setter);

    public void Variable(string name, ScriptFunction getter, ScriptFunction? setter = null) =>
        Prelude.Call(Offer.Variable, name, getter, setter);

    public void Constant(string name, double value) => Prelude.Call(Offer.Constant, name, value);

    /// <summary>
    /// The function "get_Item" (object, key), and the read-only variable "this": indexing its value calls that
    /// function.
    /// </summary>
    public void Indexer(delegate* <nint, int> get) => Prelude.Call(Offer.Indexer, (nint)get);

    /// <summary>What indexing an object by a number does.</summary>
    internal void Items(ScriptFunction get, ScriptFunction set) => Prelude.Call(Offer.Items, get, set);

    /// <summary>
    /// A class of the open module, whose dotted name is given, that is registered when first required, indexed or
    /// pushed. A type that is waiting or known stays as it is.
    /// </summary>
    public void Lazy(string module, string name, Type type, Action<ScriptRegistry> register)
    {
        if (Classes.AddLazy(type, register))
            Prelude.Call(Offer.Lazy, module, name, Classes.Number(type));
    }
}
