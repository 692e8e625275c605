/*
 * Loads the embedded chunk classes.lua into a state and wraps the Lua functions it returns as
 * typed C# methods. The constructor hands the chunk a table of managed functions to call back,
 * then keeps the returned functions as integer references in the Lua registry. A typical method
 * fetches its function with Begin, pushes the arguments in the order the chunk expects, and ends
 * with Run, which throws if the Lua side failed. TypeOf, Find and GetField drop the error instead
 * and answer null or nil. Begin and close calls must nest, because the chunk is not told what a
 * close belongs to.
 */
using System.Text;

namespace LuaRuntime;

/// <summary>The program's side of classes.lua: the functions that chunk offers, and those it asks of the program.</summary>
internal sealed unsafe class ClassLibrary
{
    /// <summary>
    /// A member's name, with its first letter lowered, is the key looked up in the chunk's result,
    /// so BeginModule is read from "beginModule". Its value is the index into the held functions,
    /// so the values must run from 0 without gaps, and a rename here needs the same rename in the
    /// chunk.
    /// </summary>
    private enum Offer
    {
        Trace, BeginModule, Close, BeginClass, Register, Variable, Constant, Indexer, Items, Enumeration, Lazy, OpenLazy, TypeOf,
        Get, Set, Find, Spread, OpenNative, Preload, Long, Ulong, Split, Vector2, Vector3, Vector4, Quaternion, Color,
    }

    private readonly LuaState state;
    /// <summary>
    /// Registry references indexed by Offer. They are not stack positions: a function has to be
    /// fetched from the registry before it can be called.
    /// </summary>
    private readonly int[] functions;
    /// <summary>
    /// Must keep the order of the chunk's "vectors" list, since an index found in one array is used
    /// in the other.
    /// </summary>
    private readonly Type[] vectorTypes = [typeof(Stage.Vector2), typeof(Stage.Vector3), typeof(Stage.Vector4), typeof(Stage.Quaternion), typeof(Stage.Color)];
    /// <summary>
    /// Addresses of the vector metatables, used for comparing identity and not for reading through
    /// them.
    /// </summary>
    private readonly nint[] vectorClasses = new nint[5];
    private readonly int[] partNames;

    public int Trace => functions[(int)Offer.Trace];
    public int Long => functions[(int)Offer.Long];
    public int Ulong => functions[(int)Offer.Ulong];
    public int Split => functions[(int)Offer.Split];
    public int Vector2 => functions[(int)Offer.Vector2];
    public int Vector3 => functions[(int)Offer.Vector3];
    public int Vector4 => functions[(int)Offer.Vector4];
    public int Quaternion => functions[(int)Offer.Quaternion];
    public int Color => functions[(int)Offer.Color];

    public ClassLibrary(LuaState state)
    {
        this.state = state;
        nint stack = state.Handle;
        bool isLoaded = LoadOwn(stack, "classes.lua");
        if (isLoaded)
        {
            // The two arguments of the chunk, in this order: the pointer, then the table of
            // functions it may call.
            Interpreter.PushPointer(stack, Script.Failed);
            PushAsked(stack);
            // The last 0 means no error handler: the trace function that serves as one elsewhere
            // comes out of this very call.
            isLoaded = Interpreter.Call(stack, 2, 1, 0) == 0;
        }
        // Loading and running both leave their message on top of the stack when they fail, so one
        // check covers the two.
        if (!isLoaded) throw new InvalidOperationException(Encoding.UTF8.GetString(Interpreter.Bytes(stack, -1)));

        Offer[] offers = Enum.GetValues<Offer>();
        functions = new int[offers.Length];
        foreach (Offer offer in offers)
        {
            string name = offer.ToString();
            Interpreter.Push(stack, Encoding.UTF8.GetBytes(char.ToLowerInvariant(name[0]) + name[1..]));
            // Replaces the key on top with the function found under it. Hold then takes that
            // function off again, so the chunk's result is back at -1 for the next round.
            Interpreter.RawGet(stack, -2);
            functions[(int)offer] = Interpreter.Hold(stack, Interpreter.Registry);
        }
        Interpreter.Push(stack, "vectors"u8);
        Interpreter.RawGet(stack, -2);
        for (int i = 0; i < vectorClasses.Length; i++)
        {
            // Lua lists start at 1, so entry 1 belongs to index 0.
            Interpreter.RawGet(stack, -1, i + 1);
            vectorClasses[i] = Interpreter.ToPointer(stack, -1);
            Interpreter.Pop(stack);
        }
        // Held once so that field names need not be built as new strings for each access. Indices
        // 0 to 3 are x, y, z, w and 4 to 7 are r, g, b, a, which PartNames relies on.
        partNames = [.. "xyzwrgba".Select(letter =>
        {
            Interpreter.Push(stack, [(byte)letter]);
            return Interpreter.Hold(stack, Interpreter.Registry);
        })];
        // Drops the chunk's result table; the functions stay reachable through their registry
        // references.
        Interpreter.SetTop(stack, 0);
    }

    /// <summary>
    /// Leaves the compiled function on top of the stack and returns true, or leaves the error
    /// message and returns false. The resource must be embedded under exactly this name.
    /// </summary>
    private static bool LoadOwn(nint stack, string name)
    {
        using Stream source = typeof(ClassLibrary).Assembly.GetManifestResourceStream(name)!;
        byte[] code = new byte[source.Length];
        source.ReadExactly(code);
        return Interpreter.Load(stack, code, "@" + name);
    }

    /// <summary>The held names of a vector's or a colour's fields, in order.</summary>
    public ReadOnlySpan<int> PartNames(bool ofColor) => partNames.AsSpan(ofColor ? 4 : 0, 4);

    /// <summary>Which kind of vector a table is; none for any other table.</summary>
    public Type? VectorType(nint stack, int position)
    {
        // Without a metatable nothing was pushed, so there is nothing to pop on this path.
        if (Interpreter.GetMetatable(stack, position) == 0) return null;
        int kind = Array.IndexOf(vectorClasses, Interpreter.ToPointer(stack, -1));
        Interpreter.Pop(stack);
        return kind < 0 ? null : vectorTypes[kind];
    }

    private void PushAsked(nint stack)
    {
        // Room for eight entries: "collected" and the seven in the dictionary. It is a size hint,
        // not a limit.
        Interpreter.NewTable(stack, 0, 8);
        Interpreter.Push(stack, "collected"u8);
        // Pushed as a bare native function pointer without upvalues, while the others are
        // delegates and go through state.Functions.
        Interpreter.Push(stack, &ScriptObjects.Collected, 0);
        Interpreter.RawSet(stack, -3);
        foreach (var (name, function) in new Dictionary<string, ScriptFunction>
        {
            ["parent"] = s => Give(s, state.Classes.Registered(Script.To<int>(s, 1))),
            ["enumValue"] = s => Give(s, EnumValue(state.Classes.Type(Script.To<int>(s, 1)), Script.To<string>(s, 2))),
            ["toEnum"] = s => Give(s, Enum.ToObject(state.Classes.Type(Script.To<int>(s, 1)), Script.Check<int>(s, 2))),
            ["typeObject"] = s => Give(s, Script.Check<Type>(s, 1)),
            ["openLazy"] = s => { state.Classes.Open(Script.To<int>(s, 1)); return 0; },
            ["load"] = LoadFile,
            ["print"] = s => { Stage.DebugLog.Info(Script.To<string>(s, 1)); return 0; },
        })
        {
            Interpreter.Push(stack, Encoding.UTF8.GetBytes(name));
            state.Functions.Push(stack, function);
            Interpreter.RawSet(stack, -3);
        }
    }

    /// <summary>
    /// The 1 tells Lua that one result lies on the stack.
    /// </summary>
    private static int Give<T>(nint stack, T value) { Script.Push(stack, value); return 1; }

    /// <summary>
    /// Testing the name first gives null for an unknown one, where Parse would throw. It also turns
    /// away text that Parse would accept without being a member's name, such as "3".
    /// </summary>
    private static object? EnumValue(Type type, string name) => Enum.IsDefined(type, name) ? Enum.Parse(type, name) : null;

    /// <summary>The file's function; or nil and where it was looked for, as module searchers answer.</summary>
    private static int LoadFile(nint stack)
    {
        string name = Script.To<string>(stack, 1);
        // Null means not found; an empty file is still loaded, as a chunk that does nothing. A
        // file that does not compile is reported as a failure and not as a missing module.
        if (LuaFileUtils.instance.ReadFile(name) is { } code)
            return Interpreter.Load(stack, code, "@" + name) ? 1 : Script.Fail(stack, Script.To<string>(stack, -1));
        Interpreter.PushNil(stack);
        Script.Push(stack, LuaFileUtils.instance.FindFileError(name));
        return 2;
    }

    private nint Begin(Offer offer, out int top) => state.Prepare(functions[(int)offer], out top);

    /// <summary>Ends a call whose errors are the caller's.</summary>
    private void Run(nint stack, int top, int arguments)
    {
        // The argument count must match what was pushed since Begin. Leave is reached only after
        // success.
        if (!state.Run(stack, top, arguments, 0, out LuaException? error)) throw error!;
        state.Leave(stack, top);
    }

    public void BeginModule(string? name)
    {
        nint stack = Begin(Offer.BeginModule, out int top);
        Script.Push(stack, name);
        Run(stack, top, 1);
    }

    /// <summary>
    /// Arguments are evaluated from left to right, so Begin has set top before it is read. Modules
    /// and classes share this one close.
    /// </summary>
    public void Close() => Run(Begin(Offer.Close, out int top), top, 0);

    /// <summary>Gives the held table that objects of the class share. No type: a library.</summary>
    public int BeginClass(string name, string fullName, int? type, int? baseType)
    {
        nint stack = Begin(Offer.BeginClass, out int top);
        Script.Push(stack, name); Script.Push(stack, fullName); Script.Push(stack, type); Script.Push(stack, baseType);
        if (!state.Run(stack, top, 4, 1, out LuaException? error)) throw error!;
        // Takes the result off the stack into the registry before the stack is given up; the
        // number returned is that reference.
        int shared = Interpreter.Hold(stack, Interpreter.Registry);
        state.Leave(stack, top);
        return shared;
    }

    public void Register(string name, delegate*<nint, int> function)
    {
        nint stack = Begin(Offer.Register, out int top);
        Script.Push(stack, name);
        ManagedFunctions.Push(stack, function);
        Run(stack, top, 2);
    }

    public void Register(string name, ScriptFunction function)
    {
        nint stack = Begin(Offer.Register, out int top);
        Script.Push(stack, name);
        state.Functions.Push(stack, function);
        Run(stack, top, 2);
    }

    public void Variable(string name, delegate*<nint, int> getter, delegate*<nint, int> setter)
    {
        nint stack = Begin(Offer.Variable, out int top);
        Script.Push(stack, name);
        ManagedFunctions.Push(stack, getter);
        // A nil fills the setter's place, so the chunk gets three arguments for read-only
        // variables too.
        if (setter != null) ManagedFunctions.Push(stack, setter); else Interpreter.PushNil(stack);
        Run(stack, top, 3);
    }

    public void Variable(string name, ScriptFunction getter, ScriptFunction? setter)
    {
        nint stack = Begin(Offer.Variable, out int top);
        Script.Push(stack, name);
        state.Functions.Push(stack, getter);
        if (setter != null) state.Functions.Push(stack, setter); else Interpreter.PushNil(stack);
        Run(stack, top, 3);
    }

    public void Constant(string name, double value)
    {
        nint stack = Begin(Offer.Constant, out int top);
        Script.Push(stack, name); Script.Push(stack, value);
        Run(stack, top, 2);
    }

    public void Indexer(delegate*<nint, int> get)
    {
        nint stack = Begin(Offer.Indexer, out int top);
        ManagedFunctions.Push(stack, get);
        Run(stack, top, 1);
    }

    public void Items(ScriptFunction get, ScriptFunction set)
    {
        nint stack = Begin(Offer.Items, out int top);
        state.Functions.Push(stack, get);
        state.Functions.Push(stack, set);
        Run(stack, top, 2);
    }

    /// <summary>
    /// Passes no members, just the type's number, with which the chunk can ask for values through
    /// "enumValue" and "toEnum".
    /// </summary>
    public void Enumeration(string name, string fullName, int type)
    {
        nint stack = Begin(Offer.Enumeration, out int top);
        Script.Push(stack, name); Script.Push(stack, fullName); Script.Push(stack, type);
        Run(stack, top, 3);
    }

    /// <summary>
    /// Passes the number that the chunk gives back through "openLazy" when the class has to be
    /// opened.
    /// </summary>
    public void Lazy(string path, int type)
    {
        nint stack = Begin(Offer.Lazy, out int top);
        Script.Push(stack, path); Script.Push(stack, type);
        Run(stack, top, 2);
    }

    public void OpenLazy(int type)
    {
        nint stack = Begin(Offer.OpenLazy, out int top);
        Script.Push(stack, type);
        Run(stack, top, 1);
    }

    /// <summary>The number of the type behind a class table; none when the value is no such table.</summary>
    public int? TypeOf(nint stack, int position)
    {
        // Makes a position counted from the top absolute, since the pushes below would shift it:
        // with five values on the stack, -1 becomes 5.
        if (position < 0) position += Interpreter.Top(stack) + 1;
        int top = Interpreter.Top(stack);
        // Pushes the handler and then the function onto the stack that was passed in, instead of
        // going through Prepare.
        Interpreter.RawGet(stack, Interpreter.Registry, Trace);
        Interpreter.RawGet(stack, Interpreter.Registry, functions[(int)Offer.TypeOf]);
        Interpreter.Copy(stack, position);
        // A Lua error counts as "no class table" and is not reported.
        return state.Run(stack, top, 1, 1, out _) ? state.Take<int?>(stack, top) : null;
    }

    /// <summary>Leaves the global value of a dotted name on top of the stack, nil when it cannot be found. The caller leaves.</summary>
    public nint Find(string path, out int top)
    {
        // Leave is not called here, as it would drop the value; top is handed out so that the
        // caller can do it after reading.
        nint stack = Begin(Offer.Find, out top);
        Script.Push(stack, path);
        if (!state.Run(stack, top, 1, 1, out _)) { Interpreter.PushNil(stack); Interpreter.PushNil(stack); }
        return stack;
    }

    /// <summary>Leaves a field of the table at this position on top of the stack, nil when it cannot be found.</summary>
    public void GetField(nint stack, int table, string key)
    {
        state.Prepare(functions[(int)Offer.Get], out int top);
        // Prepare has already pushed by now, so the table's position should be absolute; a
        // negative one would count from the new top.
        Interpreter.Copy(stack, table);
        Script.Push(stack, key);
        if (!state.Run(stack, top, 2, 1, out _)) Interpreter.PushNil(stack);
    }

    public void SetField<T>(nint stack, int table, string key, T value)
    {
        state.Prepare(functions[(int)Offer.Set], out int top);
        Interpreter.Copy(stack, table);
        Script.Push(stack, key);
        Script.Push(stack, value);
        // Unlike GetField, a failure here throws.
        Run(stack, top, 3);
    }

    /// <summary>Puts the function that spreads a table over its arguments below the one on top of the stack.</summary>
    public void BeginSpread(nint stack)
    {
        Interpreter.RawGet(stack, Interpreter.Registry, functions[(int)Offer.Spread]);
        // Turns [.., f] into [.., spread, f], which makes f the first argument of the spreading
        // function. The later call must count it as one.
        Interpreter.Insert(stack, -2);
    }

    public void OpenNative(string name)
    {
        nint stack = Begin(Offer.OpenNative, out int top);
        Script.Push(stack, name);
        Run(stack, top, 1);
    }

    /// <summary>Lets scripts require a module of the runtime's own.</summary>
    public void Preload(string name)
    {
        nint stack = Begin(Offer.Preload, out int top);
        Script.Push(stack, name);
        // The compiled module stays on the stack as the second argument; it is not run here.
        LoadOwn(stack, name + ".lua");
        Run(stack, top, 2);
    }
}
