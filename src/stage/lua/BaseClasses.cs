/*
 * Fills a ScriptRegistry with the basic classes that scripts use, in the modules System,
 * System.Collections, LuaRuntime and Stage. Register runs through them once, and each Begin call
 * must be closed by its End, innermost first. The members are callbacks that run later, when a
 * script calls them: they read arguments from the stack by position, counted from 1, and return
 * how many results they pushed. Generic collections are registered as open types and worked
 * through the non-generic interfaces, so Item, Part and Value find the item type at run time and
 * convert arguments to it. Functions given to + and - pass through Handler, Mark and Without.
 */
using System.Collections;
using System.Collections.ObjectModel;
using System.Text;
using Stage;

namespace LuaRuntime;

/// <summary>What a script may pass for an out parameter, to say that it is one. Any other value does as well.</summary>
public sealed class Out;

/// <summary>The classes that every state has from the start: those of the language, with the collections that scripts build for the
/// program, the runtime's own, and what all stage objects share.</summary>
internal static class BaseClasses
{
    /// <summary>
    /// The only texts that ElementType accepts as a type. The lookup is case-sensitive, so "int"
    /// works and "Int" does not.
    /// </summary>
    private static readonly Dictionary<string, Type> Keywords = new()
    {
        ["int"] = typeof(int), ["float"] = typeof(float), ["double"] = typeof(double), ["bool"] = typeof(bool), ["string"] = typeof(string),
        ["long"] = typeof(long), ["object"] = typeof(object),
    };

    public static void Register(ScriptRegistry r)
    {
        r.BeginModule("System");
        Language(r);
        // Begun while System is still open, which nests it there; the first EndModule below closes
        // Collections and the second System.
        r.BeginModule("Collections");
        Collections(r);
        r.EndModule();
        r.EndModule();

        r.BeginModule(nameof(LuaRuntime));
        Class<Out>(r, () => r.Function("New", s => Give(s, new Out())));
        Class<ScriptEvent>(r, () =>
        {
            r.Function("__add", s => Give(s, Mark(s, true)));
            r.Function("__sub", s => Give(s, Mark(s, false)));
        });
        r.EndModule();

        r.BeginModule(nameof(Stage));
        StageObjects(r);
        r.EndModule();
    }

    private static void Language(ScriptRegistry r)
    {
        r.BeginClass(typeof(object), null);
        r.Function("ToString", s => Give(s, Script.Check<object?>(s, 1)?.ToString()));
        // The static Equals copes with null on either side: two nulls are equal, and null equals
        // nothing else.
        r.Function("Equals", s => Give(s, Equals(Script.To<object?>(s, 1), Script.To<object?>(s, 2))));
        r.Function("GetHashCode", s => Give(s, Script.Check<object?>(s, 1)?.GetHashCode() ?? 0));
        r.Function("GetType", s => Give(s, Script.Check<object?>(s, 1)?.GetType()));
        r.EndClass();

        // Texts are the scripts' own; the class turns them into byte arrays and back.
        Class<string>(r, () =>
        {
            r.Function("ToBytes", s => Give(s, Script.Check<byte[]?>(s, 1)));
            r.Function("FromBytes", s => Give(s, new LuaByteBuffer(Script.Check<byte[]?>(s, 1) ?? [])));
        });
        Class<Delegate>(r, () =>
        {
            // Delegates are immutable, so this gives a new one and leaves the left operand as it
            // was. The script has to store the result. A function on the right is wrapped in the
            // left operand's own delegate type, because Combine throws if the types differ.
            r.Function("__add", s => Give(s, Delegate.Combine(Script.Self<Delegate>(s, "+"), Handler(s, Script.Self<Delegate>(s, "+").GetType()))));
            r.Function("__sub", s => Give(s, Without(s, Script.Self<Delegate>(s, "-"))));
            // The program hands scripts listeners of its own, without arguments.
            r.Function("__call", s =>
            {
                Script.Self<Action>(s, "call")();
                return 0;
            });
        });
        // Going through double works for an enum of any underlying type, though values beyond 2^53
        // may be rounded.
        Class<Enum>(r, () => r.Function("ToInt", s => Give(s, Convert.ToDouble(Script.Self<Enum>(s, "ToInt")))));
        Class<Type>(r, () =>
        {
            r.Variable("Name", s => Give(s, Script.Self<Type>(s, "Name").Name));
            r.Variable("FullName", s => Give(s, TypeNames.Of(Script.Self<Type>(s, "FullName"))));
        });
        Class<Array>(r, () =>
        {
            // ("int", 3) gives an int[3] filled with zeros.
            r.Function("New", s => Give(s, Array.CreateInstance(ElementType(s, 1), Script.Check<int>(s, 2))));
            r.Variable("Length", s => Give(s, Script.Self<Array>(s, "Length").Length));
            // Positions count from 0, as in the program and not as in Lua's tables. A new item is
            // converted to the array's element type first, since SetValue would refuse, for
            // example, a double for an int[].
            r.Items(s => Give(s, Script.Self<Array>(s, "[]").GetValue(Script.Check<int>(s, 2))),
                s => { Array a = Script.Self<Array>(s, "[]"); a.SetValue(Value(s, 3, a.GetType().GetElementType()!), Script.Check<int>(s, 2)); return 0; });
        });
    }

    private static void Collections(ScriptRegistry r)
    {
        Class<IEnumerator>(r, () =>
        {
            r.Function("MoveNext", s => Give(s, Script.Self<IEnumerator>(s, "MoveNext").MoveNext()));
            r.Variable("Current", s => Give(s, Script.Self<IEnumerator>(s, "Current").Current));
        });

        // Objects that scripts can count and walk, whatever their items are.
        void Sequence(Type type, string name, Action more)
        {
            // The name is passed explicitly because the reflection name of an open generic type
            // carries its arity, as in List`1.
            r.BeginClass(type, typeof(object), name);
            r.Variable("Count", s => Give(s, Script.Self<ICollection>(s, "Count").Count));
            // Called through IEnumerable, a dictionary yields KeyValuePair items, which the class
            // registered below can read. Through IDictionary it would yield DictionaryEntry
            // instead.
            r.Function("GetEnumerator", s => Give(s, Script.Self<IEnumerable>(s, "GetEnumerator").GetEnumerator()));
            more();
            r.EndClass();
        }
        Sequence(typeof(ReadOnlyCollection<>), "ReadOnlyCollection", () => Items(r));
        Sequence(typeof(List<>), "List", () =>
        {
            Items(r);
            // The element type is known only at run time, so the closed type is built by
            // reflection: "int" gives a List<int>.
            r.Function("New", s => Give(s, Activator.CreateInstance(typeof(List<>).MakeGenericType(ElementType(s, 1)))));
            // IList.Add throws if the item's type does not fit, so the value is converted to the
            // list's own item type before.
            r.Function("Add", s => { IList l = Script.Self<IList>(s, "Add"); l.Add(Value(s, 2, Item(l))); return 0; });
            r.Function("Insert", s => { IList l = Script.Self<IList>(s, "Insert"); l.Insert(Script.Check<int>(s, 2), Value(s, 3, Item(l))); return 0; });
            // IList.Remove returns nothing, so the count tells whether an item was found: 3 before
            // and 2 after gives true, 3 and 3 gives false.
            r.Function("Remove", s => { IList l = Script.Self<IList>(s, "Remove"); int before = l.Count; l.Remove(Value(s, 2, Item(l))); return Give(s, l.Count < before); });
            r.Function("RemoveAt", s => { Script.Self<IList>(s, "RemoveAt").RemoveAt(Script.Check<int>(s, 2)); return 0; });
            r.Function("Clear", s => { Script.Self<IList>(s, "Clear").Clear(); return 0; });
        });
        Sequence(typeof(Dictionary<,>), "Dictionary", () =>
        {
            // 0 is the type of the keys, 1 that of the values.
            static Type Part(IDictionary d, int which) => d.GetType().GetGenericArguments()[which];
            r.Function("New", s => Give(s, Activator.CreateInstance(typeof(Dictionary<,>).MakeGenericType(ElementType(s, 1), ElementType(s, 2)))));
            // Throws if the key is already there, whereas Set replaces its value.
            r.Function("Add", s => { IDictionary d = Script.Self<IDictionary>(s, "Add"); d.Add(Value(s, 2, Part(d, 0))!, Value(s, 3, Part(d, 1))); return 0; });
            // The IDictionary indexer returns null for a missing key, where the generic one would
            // throw. ContainsKey tells a missing key from a null value.
            r.Function("Get", s => { IDictionary d = Script.Self<IDictionary>(s, "Get"); return Give(s, d[Value(s, 2, Part(d, 0))!]); });
            r.Function("Set", s => { IDictionary d = Script.Self<IDictionary>(s, "Set"); d[Value(s, 2, Part(d, 0))!] = Value(s, 3, Part(d, 1)); return 0; });
            r.Function("Remove", s => { IDictionary d = Script.Self<IDictionary>(s, "Remove"); int before = d.Count; d.Remove(Value(s, 2, Part(d, 0))!); return Give(s, d.Count < before); });
            r.Function("ContainsKey", s => { IDictionary d = Script.Self<IDictionary>(s, "ContainsKey"); return Give(s, d.Contains(Value(s, 2, Part(d, 0))!)); });
            r.Function("Clear", s => { Script.Self<IDictionary>(s, "Clear").Clear(); return 0; });
            // Keys and Values are live views, not copies, so later changes to the dictionary show
            // in them.
            r.Variable("Keys", s => Give(s, Script.Self<IDictionary>(s, "Keys").Keys));
            r.Variable("Values", s => Give(s, Script.Self<IDictionary>(s, "Values").Values));
        });
        // A module beside the class of the same name, which holds the types nested in Dictionary.
        r.BeginModule("Dictionary");
        Sequence(typeof(Dictionary<,>.KeyCollection), "KeyCollection", () => { });
        Sequence(typeof(Dictionary<,>.ValueCollection), "ValueCollection", () => { });
        r.EndModule();
        r.BeginClass(typeof(KeyValuePair<,>), null, "KeyValuePair");
        // KeyValuePair has no non-generic interface, so its properties are read by reflection.
        // Each turn of the loop has its own variable, so each callback keeps its own name.
        foreach (string part in new[] { "Key", "Value" })
            r.Variable(part, s => { object pair = Script.Self<object>(s, part); return Give(s, pair.GetType().GetProperty(part)!.GetValue(pair)); });
        r.EndClass();
    }

    /// <summary>Reading by position, from 0.</summary>
    private static void Items(ScriptRegistry r)
    {
        r.Function("Contains", s => { IList l = Script.Self<IList>(s, "Contains"); return Give(s, l.Contains(Value(s, 2, Item(l)))); });
        r.Function("IndexOf", s => { IList l = Script.Self<IList>(s, "IndexOf"); return Give(s, l.IndexOf(Value(s, 2, Item(l)))); });
        // The writer is registered for ReadOnlyCollection too, where the IList setter throws
        // NotSupportedException.
        r.Items(s => Give(s, Script.Self<IList>(s, "[]")[Script.Check<int>(s, 2)]),
            s => { IList l = Script.Self<IList>(s, "[]"); l[Script.Check<int>(s, 2)] = Value(s, 3, Item(l)); return 0; });
    }

    private static void StageObjects(ScriptRegistry r)
    {
        Class<StageObject>(r, () =>
        {
            r.Variable("Name", s => Give(s, Script.Self<StageObject>(s, "Name").Name), s => { Script.Self<StageObject>(s, "Name").Name = Script.Check<string>(s, 2); return 0; });
            r.Variable("InstanceId", s => Give(s, Script.Self<StageObject>(s, "InstanceId").InstanceId));
            r.Function("IsNil", s => Give(s, Script.Check<StageObject?>(s, 1) == null));
            r.Function("Destroy", s => { StageObject.Destroy(Script.Check<StageObject?>(s, 1), Script.Count(s) > 1 ? Script.Check<float>(s, 2) : 0f); return 0; });
            r.Function("DestroyNow", s => { StageObject.DestroyNow(Script.Check<StageObject?>(s, 1)); return 0; });
            r.Function("KeepAcrossScenes", s => { StageObject.KeepAcrossScenes(Script.Self<StageObject>(s, "KeepAcrossScenes")); return 0; });
            r.Function("Instantiate", s => Give(s, Instantiate(s)));
            r.Function("FindAll", s =>
            {
                Type type = Script.Check<Type?>(s, 1) ?? throw new ArgumentError(1, "a class is needed");
                bool includeInactive = Script.Count(s) > 1 && Script.Check<bool>(s, 2);
                // The class is known only at run time and cannot be the type argument, so all
                // components are fetched and then filtered. A class that no component is an
                // instance of gives an empty array.
                return Give(s, StageObject.FindAll<Component>(includeInactive).Where(type.IsInstanceOfType).ToArray());
            });
        });
        Class<Routine>(r, () => r.Variable("IsDone", s => Give(s, Script.Self<Routine>(s, "IsDone").IsDone)));
    }

    /// <summary>The original, then nothing; a parent and whether to keep the place in the world; or position, rotation and a parent.</summary>
    private static StageObject Instantiate(nint s)
    {
        int count = Script.Count(s);
        StageObject original = Script.Self<StageObject>(s, "Instantiate");
        // The count includes the original. (original, position, rotation) has 3 and a Vector3
        // second, so it goes here; (original, parent, true) also has 3 but goes on below. A
        // position counts only if a rotation follows.
        if (count > 2 && Script.Is<Vector3>(s, 2))
            return StageObject.Instantiate(original, Script.Check<Vector3>(s, 2), Script.Check<Quaternion>(s, 3), count > 3 ? Script.Check<SceneNode?>(s, 4) : null);
        return StageObject.Instantiate(original, count > 1 ? Script.Check<SceneNode?>(s, 2) : null, count > 2 && Script.Check<bool>(s, 3));
    }

    private static void Class<T>(ScriptRegistry r, Action members)
    {
        // Object is the root and must not become its own base.
        r.BeginClass(typeof(T), typeof(T) == typeof(object) ? null : typeof(object));
        members();
        r.EndClass();
    }

    /// <summary>
    /// Pushes the one result of a callback and returns the count that the callback must report.
    /// Callbacks without a result return 0.
    /// </summary>
    private static int Give<T>(nint stack, T value)
    {
        Script.Push(stack, value);
        return 1;
    }

    /// <summary>
    /// Needs a list whose runtime type has the item type as its first generic argument, such as
    /// List&lt;int&gt;. An array has no generic arguments and would fail here.
    /// </summary>
    private static Type Item(IList list) => list.GetType().GetGenericArguments()[0];

    /// <summary>A class or one of the language's keywords; nothing: any object.</summary>
    private static Type ElementType(nint stack, int position)
    {
        if (Interpreter.Kind(stack, position) is LuaKind.None or LuaKind.Nil) return typeof(object);
        if (Interpreter.Kind(stack, position) != LuaKind.Text) return Script.Check<Type>(stack, position);
        // Other type names are not looked up: "System.Int32" raises the error, and such a type
        // must be passed as a class.
        return Keywords.TryGetValue(Script.To<string>(stack, position), out Type? type) ? type : throw new ArgumentError(position, $"'{Script.To<string>(stack, position)}' is no type");
    }

    /// <summary>
    /// Picks the converter by a type found at run time, where Script.Check needs it at compile
    /// time.
    /// </summary>
    private static object? Value(nint stack, int position, Type type) => Conversions.For(type).CheckAny(stack, position);

    /// <summary>
    /// Turns the right operand into a callback. The function handle is released on return, so the
    /// delegate must hold the function by its own means.
    /// </summary>
    private static Delegate? Handler(nint stack, Type type)
    {
        if (Interpreter.Kind(stack, 2) != LuaKind.Function) return Script.Check<Delegate?>(stack, 2);
        using LuaFunction function = Script.To<LuaFunction>(stack, 2);
        return DelegateFactory.CreateDelegate(type, function);
    }

    private static ScriptEvent Mark(nint stack, bool adds)
    {
        ScriptEvent source = Script.Self<ScriptEvent>(stack, adds ? "+" : "-");
        // The new event carries the handler and the direction, true for +. Even for -, a function
        // becomes a new delegate here, unlike in Without.
        return new(source.HandlerType, Handler(stack, source.HandlerType), adds);
    }

    /// <summary>A function stands for the first callback that runs it without a self table.</summary>
    private static Delegate? Without(nint stack, Delegate callback)
    {
        // A delegate is removed as such, and null leaves the callback unchanged.
        if (Interpreter.Kind(stack, 2) != LuaKind.Function) return Script.Check<Delegate?>(stack, 2) is { } other ? DelegateFactory.RemoveDelegate(callback, other) : callback;
        using LuaFunction function = Script.To<LuaFunction>(stack, 2);
        // Wrapping the function again would make a different delegate, so the entries are compared
        // by the function they run. One that runs the same function with a self table stays.
        return DelegateFactory.RemoveFirst(callback, entry => entry.Target is ScriptTarget { Self: null } target && target.Function.Equals(function));
    }
}
