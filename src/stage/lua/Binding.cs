namespace LuaRuntime;

/// <summary>The steps in which the script API is registered into a state. Modules and classes nest like brackets; what is registered
/// goes into the innermost open one.</summary>
public sealed unsafe class ScriptRegistry(LuaState state)
{
    public LuaState State => state;

    /// <summary>Registers the whole script API into a state and feeds <see cref="DelegateFactory"/>. The program sets it, since the
    /// API lies above everything that it offers.</summary>
    public static Action<LuaState>? Api { get; set; }

    /// <summary>No name: the global table. A table that already stands under the name in the open module is used again.</summary>
    public void BeginModule(string? name) => throw new NotImplementedException();
    public void EndModule() => throw new NotImplementedException();

    /// <summary>The base is linked by its type, whenever that arrives. Without a name the class's simple name counts. Every class
    /// has "__tostring"; one of stage objects, or of a type with an equality operator, also "__eq".</summary>
    public void BeginClass(Type type, Type? baseType, string? name = null) => throw new NotImplementedException();
    public void EndClass() => throw new NotImplementedException();

    /// <summary>A table with one read-only variable per value, and "IntToEnum".</summary>
    public void Enumeration(Type type) => throw new NotImplementedException();

    public void BeginLibrary(string name) => throw new NotImplementedException();
    public void EndLibrary() => throw new NotImplementedException();

    /// <summary>The native function never raises a Lua error itself: it returns <see cref="Script.Fail(nint, Exception)"/>.</summary>
    public void Function(string name, delegate* unmanaged[Cdecl]<nint, int> function) => throw new NotImplementedException();
    /// <summary>No setter: read-only. A getter finds the object at 1 (the class table, for a static variable); a setter also the value at 2.</summary>
    public void Variable(string name, delegate* unmanaged[Cdecl]<nint, int> getter, delegate* unmanaged[Cdecl]<nint, int> setter) => throw new NotImplementedException();
    public void Constant(string name, double value) => throw new NotImplementedException();
    /// <summary>The function "get_Item" (object, key), and the read-only variable "this": indexing its value calls that function.</summary>
    public void Indexer(delegate* unmanaged[Cdecl]<nint, int> get) => throw new NotImplementedException();

    /// <summary>A class that is registered when first required, indexed or pushed.</summary>
    public void Lazy(string dottedName, Type type, Action<ScriptRegistry> register) => throw new NotImplementedException();
}

/// <summary>How wrappers read their arguments and give back results. Positions count from 1. Only functions that cannot raise a Lua
/// error are used below.</summary>
public static class Script
{
    public static int Count(nint state) => throw new NotImplementedException();

    /// <summary>Whether the value at this position fits a parameter of the type, as overloads test it.</summary>
    public static bool Is<T>(nint state, int position) => throw new NotImplementedException();
    /// <summary>The value, already known to fit.</summary>
    public static T To<T>(nint state, int position) => throw new NotImplementedException();
    /// <summary>The value, or an <see cref="ArgumentError"/> for this position.</summary>
    public static T Check<T>(nint state, int position) => throw new NotImplementedException();
    /// <summary>The object that a method or variable belongs to; nil or a destroyed one is an error naming the member.</summary>
    public static T Self<T>(nint state, string member) => throw new NotImplementedException();

    public static void Push<T>(nint state, T value) => throw new NotImplementedException();

    /// <summary>What a wrapper returns when it failed: the Lua closure around it raises the message as a script error.</summary>
    public static int Fail(nint state, Exception error) => throw new NotImplementedException();
    public static int Fail(nint state, string message) => throw new NotImplementedException();
}

/// <summary>An argument of the wrong type, by its position.</summary>
public sealed class ArgumentError(int position, string message) : Exception(message) { public int Position => position; }

/// <summary>What scripts get when they read an event. "+ f" and "- f" give one that is marked to add or remove that handler, and
/// assigning it to the event does so.</summary>
public sealed class ScriptEvent(Type handlerType, Delegate? handler = null, bool adds = false)
{
    public Type HandlerType => handlerType;
    /// <summary>None: not marked.</summary>
    public Delegate? Handler => handler;
    public bool Adds => adds;
}

/// <summary>Makes typed callbacks from script functions. Converting the same function again gives a callback that equals the first.</summary>
public static class DelegateFactory
{
    /// <summary>Registers every callback type; set with <see cref="ScriptRegistry.Api"/>.</summary>
    public static Action? Types { get; set; }

    /// <summary>Fills the table of creators; called once on the registration's worker.</summary>
    public static void Init() => throw new NotImplementedException();

    /// <summary>How one callback type is made: a delegate over the shared target of a function. Types with equal signatures have the
    /// same class of target, and share the one that a function already has. <paramref name="target"/> gets the function, the self
    /// table, and whether that is passed first.</summary>
    public static void Register<TDelegate, TTarget>(Func<LuaFunction, LuaTable?, bool, TTarget> target, Func<TTarget, TDelegate> bind, TDelegate noOp)
        where TDelegate : Delegate where TTarget : ScriptTarget => throw new NotImplementedException();

    /// <summary>The function gets the callback's arguments alone. No function: the type's no-op.</summary>
    public static Delegate CreateDelegate(Type type, LuaFunction? function) => throw new NotImplementedException();
    /// <summary>The function gets the self table first, nil if there is none.</summary>
    public static Delegate CreateDelegate(Type type, LuaFunction? function, LuaTable? self) => throw new NotImplementedException();
}

/// <summary>What the callbacks of one script function share; its class has the typed methods "Call" and "CallWithSelf".</summary>
public abstract class ScriptTarget(LuaFunction function, LuaTable? self, bool withSelf)
{
    public LuaFunction Function => function;
    public LuaTable? Self => self;
    public bool WithSelf => withSelf;
}
