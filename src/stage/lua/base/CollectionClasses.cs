/*
 * Gives scripts .NET's arrays, lists, dictionaries and enumerators by way of the non-generic
 * interfaces IList, IDictionary and IEnumerable, so the handlers need no item type at compile
 * time. Registration goes through Sequence and Indexed, which open a class, add what its kind
 * shares and then run the caller's own additions. When a script calls a member, its handler takes
 * the collection from position 1 and converts later arguments with Item or Key, which read the
 * wanted type from the collection's runtime type. Types for new collections come from ItemType
 * instead, since no collection exists yet to ask.
 */
using System.Collections;
using System.Collections.ObjectModel;
using static LuaRuntime.Script;

namespace LuaRuntime;

/// <summary>Arrays, lists and dictionaries for scripts, whatever their items are. Positions count from 0.</summary>
internal static class CollectionClasses
{
    /// <summary>
    /// Keeps a copied table well below the size at which Lua raises an error, which would end the process.
    /// </summary>
    private const int LongestArray = 1 << 24;

    /// <summary>
    /// Matched exactly, including case. Text that is not a key here, such as "short", makes
    /// ItemType throw an ArgumentError; such a type has to be passed as a class.
    /// </summary>
    private static readonly Dictionary<string, Type> Keywords = new()
    {
        ["int"] = typeof(int),
        ["float"] = typeof(float),
        ["double"] = typeof(double),
        ["bool"] = typeof(bool),
        ["string"] = typeof(string),
        ["long"] = typeof(long),
        ["byte"] = typeof(byte),
        ["object"] = typeof(object),
    };

    /// <summary>Registers them in the open module "System".</summary>
    public static void Register(ScriptRegistry r)
    {
        Indexed(
            r,
            typeof(Array),
            () =>
            {
                // The item type comes first, then the length: "int" and 3 give an int[3] filled
                // with zeros.
                r.Function("New", s => Give(s, Array.CreateInstance(ItemType(s, 1), ArrayLength(s, 2))));
                r.ReadOnly<Array>("Length", array => array.Length);
            }
        );
        r.BeginModule("Collections");
        r.Class(
            typeof(IEnumerator),
            () =>
            {
                r.Method<IEnumerator>("MoveNext", (_, walk) => walk.MoveNext());
                r.ReadOnly<IEnumerator>("Current", walk => walk.Current);
            }
        );
        r.Class(
            typeof(IEnumerable),
            () =>
            {
                // A sequence without the non-generic ICollection is walked to its end for this, so
                // reading Count can cost as much as a full loop.
                r.ReadOnly<IEnumerable>(
                    "Count",
                    items => items is ICollection counted ? counted.Count : items.Cast<object>().Count()
                );
                r.Method<IEnumerable>("GetEnumerator", (_, items) => items.GetEnumerator());
                r.Function("ToTable", ToTable);
            }
        );
        Indexed(r, typeof(ReadOnlyCollection<>), () => { });
        Indexed(r, typeof(List<>), () => List(r));
        Sequence(r, typeof(Dictionary<,>), () => Dictionary(r));
        // The class above took the name "Dictionary" from its type, so this opens the table of
        // that name again and nests the key and value collections in it.
        r.BeginModule("Dictionary");
        Sequence(r, typeof(Dictionary<,>.KeyCollection), () => { });
        Sequence(r, typeof(Dictionary<,>.ValueCollection), () => { });
        r.EndModule();
        r.Class(
            typeof(KeyValuePair<,>),
            () =>
            {
                // The pair arrives as a boxed struct whose type arguments are unknown here, hence
                // object and a lookup by property name.
                r.ReadOnly<object>("Key", pair => Part(pair, "Key"));
                r.ReadOnly<object>("Value", pair => Part(pair, "Value"));
            }
        );
        r.EndModule();
    }

    /// <summary>
    /// The type must implement the non-generic ICollection, which "__len" casts to. Count,
    /// GetEnumerator and ToTable come from the base class IEnumerable. The members are added before
    /// EndClass, while the class is still the innermost open one.
    /// </summary>
    private static void Sequence(ScriptRegistry r, Type type, Action members)
    {
        r.BeginClass(type, typeof(IEnumerable));
        r.Method<ICollection>("__len", (_, items) => items.Count);
        members();
        r.EndClass();
    }

    /// <summary>
    /// For types that also implement IList. ReadOnlyCollection gets the setter too, and .NET
    /// answers a write to it with NotSupportedException.
    /// </summary>
    private static void Indexed(ScriptRegistry r, Type type, Action members) =>
        Sequence(
            r,
            type,
            () =>
            {
                r.Items(s => Give(s, Self<IList>(s, "[]")[Check<int>(s, 2)]), SetItem);
                r.Method<IList>("Contains", (s, list) => list.Contains(Item(s, 2, list)));
                r.Method<IList>("IndexOf", (s, list) => list.IndexOf(Item(s, 2, list)));
                members();
            }
        );

    private static void List(ScriptRegistry r)
    {
        r.Function("New", s => Give(s, Activator.CreateInstance(typeof(List<>).MakeGenericType(ItemType(s, 1)))));
        r.Command<IList>("Add", (s, list) => list.Add(Item(s, 2, list)));
        r.Command<IList>("Insert", (s, list) => list.Insert(Check<int>(s, 2), Item(s, 3, list)));
        // IList.Remove returns nothing, so the result is whether the count fell: true for 3 items
        // becoming 2, false if the item was not found.
        r.Method<IList>("Remove", (s, list) => Shrinks(list, () => list.Remove(Item(s, 2, list))));
        r.Command<IList>("RemoveAt", (s, list) => list.RemoveAt(Check<int>(s, 2)));
        r.Command<IList>("Clear", (_, list) => list.Clear());
    }

    private static void Dictionary(ScriptRegistry r)
    {
        r.Function(
            "New",
            s =>
                Give(s, Activator.CreateInstance(typeof(Dictionary<,>).MakeGenericType(ItemType(s, 1), ItemType(s, 2))))
        );
        // Add throws if the key exists, while Set below replaces its value.
        r.Command<IDictionary>("Add", (s, map) => map.Add(Key(s, map), Item(s, 3, map)));
        // Through IDictionary, a Dictionary returns null for a missing key, where its generic
        // indexer would throw.
        r.Method<IDictionary>("Get", (s, map) => map[Key(s, map)]);
        r.Command<IDictionary>("Set", (s, map) => map[Key(s, map)] = Item(s, 3, map));
        r.Method<IDictionary>("Remove", (s, map) => Shrinks(map, () => map.Remove(Key(s, map))));
        r.Method<IDictionary>("ContainsKey", (s, map) => map.Contains(Key(s, map)));
        r.Command<IDictionary>("Clear", (_, map) => map.Clear());
        r.ReadOnly<IDictionary>("Keys", map => map.Keys);
        r.ReadOnly<IDictionary>("Values", map => map.Values);
    }

    /// <summary>
    /// Checked before anything is allocated: 0 and 16777216 pass, -1 and 16777217 throw.
    /// </summary>
    private static int ArrayLength(nint stack, int position) =>
        Check<int>(stack, position) is >= 0 and <= LongestArray and var length
            ? length
            : throw new ArgumentError(position, $"an array has 0 to {LongestArray} items");

    private static int SetItem(nint stack)
    {
        IList list = Self<IList>(stack, "[]");
        list[Check<int>(stack, 2)] = Item(stack, 3, list);
        return 0;
    }

    /// <summary>A copy of the items, counted from 1 as scripts do.</summary>
    private static int ToTable(nint stack)
    {
        IEnumerable items = Self<IEnumerable>(stack, "ToTable");
        if (items is ICollection { Count: > LongestArray })
            throw new ArgumentError(1, $"a table takes at most {LongestArray} items");
        Interpreter.NewTable(stack, 0, 0);
        int count = 0;
        foreach (object? item in items)
        {
            Push(stack, item);
            // The pushed item is on top, so the table is at -2; storing takes the item off again.
            // The count also advances for a null item, so each item's key is its position plus
            // one.
            Interpreter.RawSet(stack, -2, ++count);
        }
        return 1;
    }

    /// <summary>
    /// The change must only remove, and must run exactly between the two counts.
    /// </summary>
    private static bool Shrinks(ICollection items, Action change)
    {
        int before = items.Count;
        change();
        return items.Count < before;
    }

    private static object? Part(object pair, string name) => pair.GetType().GetProperty(name)?.GetValue(pair);

    /// <summary>
    /// The key is always the argument at position 2, converted to the first type argument of the
    /// map's class. A class whose first type argument is not its key type would convert wrongly.
    /// </summary>
    private static object Key(nint stack, IDictionary map) =>
        Conversions.For(map.GetType().GenericTypeArguments[0]).CheckAny(stack, 2)!;

    /// <summary>Converts the argument to this collection's item type; for a dictionary, to its value type.</summary>
    private static object? Item(nint stack, int position, ICollection items) =>
        Conversions
            .For(items.GetType().GetElementType() ?? items.GetType().GenericTypeArguments[^1])
            .CheckAny(stack, position);

    /// <summary>Reads an item type: a class or a C# keyword such as "int". Without one it is object.</summary>
    private static Type ItemType(nint stack, int position) =>
        Interpreter.Kind(stack, position) switch
        {
            LuaKind.None or LuaKind.Nil => typeof(object),
            LuaKind.Text => Keywords.GetValueOrDefault(To<string>(stack, position))
                ?? throw new ArgumentError(position, $"'{To<string>(stack, position)}' is no type"),
            _ => Check<Type>(stack, position),
        };
}
