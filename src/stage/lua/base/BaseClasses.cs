using System.Reflection;
using static LuaRuntime.Script;

namespace LuaRuntime;

/// <summary>A placeholder that scripts may pass for an out parameter. Any other value works too.</summary>
public sealed class Out;

/// <summary>
/// The classes that every state has from the start: those of .NET, including the collections that scripts build for the
/// program, the runtime's own, and the base of all stage objects.
/// </summary>
internal static class BaseClasses
{
    public static void Register(ScriptRegistry r)
    {
        r.BeginModule("System");
        Language(r);
        CollectionClasses.Register(r);
        r.EndModule();

        r.BeginModule(nameof(LuaRuntime));
        r.Class(typeof(Out), () => r.Function("New", s => Give(s, new Out())));
        r.Class(
            typeof(ScriptEvent),
            () =>
            {
                r.Function("__add", s => ScriptEvent.Mark(s, true));
                r.Function("__sub", s => ScriptEvent.Mark(s, false));
            }
        );
        r.EndModule();

        StageClasses.Register(r);
    }

    /// <summary>Registers a class that derives directly from object.</summary>
    public static void Class(this ScriptRegistry r, Type type, Action members)
    {
        r.BeginClass(type, type == typeof(object) ? null : typeof(object));
        members();
        r.EndClass();
    }

    /// <summary>Registers a method, which receives the Lua stack and its object.</summary>
    public static void Method<T>(this ScriptRegistry r, string name, Func<nint, T, object?> method)
        where T : class => r.Function(name, s => Give(s, method(s, Self<T>(s, name))));

    /// <summary>Registers a method without a result.</summary>
    public static void Command<T>(this ScriptRegistry r, string name, Action<nint, T> method)
        where T : class => r.Function(name, s => Done(() => method(s, Self<T>(s, name))));

    public static void ReadOnly<T>(this ScriptRegistry r, string name, Func<T, object?> get)
        where T : class => r.Variable(name, s => Give(s, get(Self<T>(s, name))));

    private static void Language(ScriptRegistry r)
    {
        r.Class(
            typeof(object),
            () =>
            {
                r.Method<object>("ToString", (_, self) => self.ToString());
                r.Method<object>("Equals", (s, self) => self.Equals(To<object?>(s, 2)));
                r.Method<object>("GetHashCode", (_, self) => self.GetHashCode());
                r.Method<object>("GetType", (_, self) => self.GetType());
            }
        );
        // Strings are Lua's own; this class converts them to byte arrays and back.
        r.Class(
            typeof(string),
            () =>
            {
                r.Function("ToBytes", s => Give(s, Check<byte[]?>(s, 1)));
                r.Function("FromBytes", s => Give(s, new LuaByteBuffer(Check<byte[]?>(s, 1) ?? [])));
            }
        );
        r.Class(
            typeof(Delegate),
            () =>
            {
                r.Method<Delegate>(
                    "__add",
                    (s, callback) =>
                        Delegate.Combine(callback, (Delegate?)Conversions.For(callback.GetType()).CheckAny(s, 2))
                );
                r.Method<Delegate>("__sub", Without);
                r.Function("__call", Invoke);
            }
        );
        r.Class(typeof(Enum), () => r.Method<Enum>("ToInt", (_, value) => Convert.ToDouble(value)));
        r.Class(
            typeof(Type),
            () =>
            {
                r.ReadOnly<Type>("Name", type => type.Name);
                r.ReadOnly<Type>("FullName", TypeNames.Of);
            }
        );
    }

    /// <summary>Scripts call a callback as they call a function.</summary>
    private static int Invoke(nint stack)
    {
        Delegate callback = Self<Delegate>(stack, "call");
        MethodInfo signature = callback.GetType().GetMethod("Invoke")!;
        object? result = callback.DynamicInvoke([
            .. signature.GetParameters().Select(p => Conversions.For(p.ParameterType).CheckAny(stack, p.Position + 2)),
        ]);
        return signature.ReturnType == typeof(void) ? 0 : Give(stack, result);
    }

    /// <summary>
    /// Removes a handler. A plain function matches the first entry that calls it without a self table.
    /// </summary>
    private static Delegate? Without(nint stack, Delegate callback)
    {
        if (!IsFunction(stack, 2))
            return Check<Delegate?>(stack, 2) is { } other ? DelegateFactory.RemoveDelegate(callback, other) : callback;
        using LuaFunction function = To<LuaFunction>(stack, 2);
        return DelegateFactory.RemoveFirst(callback, target => target.Runs(function, null));
    }
}
