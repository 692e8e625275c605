using System.Buffers;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;

namespace LuaRuntime;

/// <summary>
/// The functions of Lua's C API that cannot raise a Lua error, except when memory runs out: an error that unwinds a
/// managed frame ends the process. Functions that neither allocate nor call back skip the GC transition.
/// </summary>
internal static unsafe partial class Interpreter
{
    private const string Library = "libluajit-5.1.so.2";
    private const int Now = 2;
    private const int Global = 0x100;

    /// <summary>MAP_PRIVATE, MAP_ANONYMOUS and MAP_NORESERVE.</summary>
    private const int OnlyAddresses = 0x4022;
    private const nint RoomForCode = 1 << 30;

    /// <summary>A little smaller than the library.</summary>
    private const nint SmallGap = 512 * 1024;
    private const int MostGaps = 4096;

    public const int Registry = -10000;
    public const int Globals = -10002;

    static Interpreter()
    {
        List<nint> gaps = FillSmallGaps();
        // Native modules resolve Lua's functions among the global symbols.
        nint library = dlopen(Library, Now | Global);
        foreach (nint gap in gaps)
            munmap(gap, SmallGap);
        if (library == 0)
            throw new DllNotFoundException($"The script interpreter {Library} is not installed.");
    }

    /// <summary>
    /// Makes the system load the library where the memory below it is free. LuaJIT's compiled code must lie within 1 GB of
    /// it, and .NET reserves nearly all around its own libraries. In one start of twenty no room was left: LuaJIT then
    /// searched for some at each call, which took a hundred times as long.
    /// </summary>
    private static List<nint> FillSmallGaps()
    {
        List<nint> gaps = [];
        while (gaps.Count < MostGaps)
        {
            // The system chooses the highest gap that is large enough.
            nint gap = mmap(0, SmallGap, 0, OnlyAddresses, -1, 0);
            nint below = mmap(gap - RoomForCode, RoomForCode, 0, OnlyAddresses, -1, 0);
            munmap(below, RoomForCode);
            if (below == gap - RoomForCode || below == -1)
            {
                munmap(gap, SmallGap);
                break;
            }
            gaps.Add(gap);
        }
        return gaps;
    }

    /// <summary>The pseudo-index of a C closure's upvalue.</summary>
    public static int Upvalue(int number) => Globals - number;

    [LibraryImport("libc", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nint dlopen(string name, int mode);

    [LibraryImport("libc")]
    private static partial nint mmap(nint address, nint size, int access, int kind, int file, nint offset);

    [LibraryImport("libc")]
    private static partial int munmap(nint address, nint size);

    [LibraryImport(Library, EntryPoint = "luaL_newstate")]
    public static partial nint NewState();

    [LibraryImport(Library, EntryPoint = "lua_close")]
    public static partial void Close(nint state);

    [LibraryImport(Library, EntryPoint = "luaL_openlibs")]
    public static partial void OpenLibraries(nint state);

    [LibraryImport(Library, EntryPoint = "lua_gc")]
    public static partial int Collect(nint state, GarbageStep what, int data);

    [LibraryImport(Library, EntryPoint = "luaL_loadbuffer")]
    private static partial int Load(nint state, byte* code, nint size, byte* name);

    [LibraryImport(Library, EntryPoint = "lua_pcall")]
    public static partial int Call(nint state, int arguments, int results, int handler);

    [LibraryImport(Library, EntryPoint = "luaL_traceback")]
    public static partial void PushTraceback(nint state, nint traced, nint message, int level);

    [LibraryImport(Library, EntryPoint = "lua_createtable")]
    public static partial void NewTable(nint state, int items, int fields);

    [LibraryImport(Library, EntryPoint = "lua_newuserdata")]
    public static partial void* NewObject(nint state, nint size);

    [LibraryImport(Library, EntryPoint = "lua_setmetatable")]
    public static partial int SetMetatable(nint state, int table);

    [LibraryImport(Library, EntryPoint = "lua_rawset")]
    public static partial void RawSet(nint state, int table);

    [LibraryImport(Library, EntryPoint = "lua_rawseti")]
    public static partial void RawSet(nint state, int table, int index);

    [LibraryImport(Library, EntryPoint = "lua_next")]
    public static partial int Next(nint state, int table);

    [LibraryImport(Library, EntryPoint = "luaL_ref")]
    public static partial int Hold(nint state, int table);

    [LibraryImport(Library, EntryPoint = "luaL_unref")]
    public static partial void Release(nint state, int table, int reference);

    [LibraryImport(Library, EntryPoint = "lua_pushlstring")]
    public static partial void Push(nint state, byte* text, nint length);

    [LibraryImport(Library, EntryPoint = "lua_pushcclosure")]
    public static partial void Push(nint state, delegate* unmanaged[Cdecl]<nint, int> function, int upvalues);

    [LibraryImport(Library, EntryPoint = "lua_tolstring")]
    private static partial byte* ToText(nint state, int position, out nint length);

    /// <summary>With the option ">S", pops a function and describes it.</summary>
    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_getinfo")]
    public static partial int GetInfo(nint state, byte* what, FunctionInfo* info);

    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_gettop")]
    public static partial int Top(nint state);

    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_settop")]
    public static partial void SetTop(nint state, int top);

    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_type")]
    public static partial LuaKind Kind(nint state, int position);

    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_isnumber")]
    public static partial int IsNumber(nint state, int position);

    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_tonumber")]
    public static partial double ToNumber(nint state, int position);

    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_toboolean")]
    public static partial int ToBoolean(nint state, int position);

    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_touserdata")]
    public static partial void* ToObject(nint state, int position);

    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_topointer")]
    public static partial nint ToPointer(nint state, int position);

    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_rawget")]
    public static partial void RawGet(nint state, int table);

    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_rawgeti")]
    public static partial void RawGet(nint state, int table, int index);

    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_getmetatable")]
    public static partial int GetMetatable(nint state, int position);

    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_pushnil")]
    public static partial void PushNil(nint state);

    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_pushnumber")]
    public static partial void Push(nint state, double number);

    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_pushboolean")]
    public static partial void PushBoolean(nint state, int value);

    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_pushlightuserdata")]
    public static partial void PushPointer(nint state, nint pointer);

    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_pushvalue")]
    public static partial void Copy(nint state, int position);

    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_remove")]
    public static partial void Remove(nint state, int position);

    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_insert")]
    public static partial void Insert(nint state, int position);

    [SuppressGCTransition, LibraryImport(Library, EntryPoint = "lua_objlen")]
    private static partial nint SizeOf(nint state, int position);

    public static void Pop(nint state, int count = 1) => SetTop(state, -count - 1);

    /// <summary>
    /// The length of a string, table or userdata. Do not use it on a number, which it would convert to a string.
    /// </summary>
    public static int Length(nint state, int position) => (int)SizeOf(state, position);

    /// <summary>The bytes of a string. They stay valid while the string is on the stack.</summary>
    public static ReadOnlySpan<byte> Bytes(nint state, int position)
    {
        byte* text = ToText(state, position, out nint length);
        return new(text, (int)length);
    }

    public static void Push(nint state, ReadOnlySpan<byte> text)
    {
        fixed (byte* start = text)
            Push(state, start, text.Length);
    }

    /// <summary>Pushes a string as UTF-8.</summary>
    [SkipLocalsInit]
    public static void Push(nint state, string text)
    {
        const int Short = 512;
        int most = Encoding.UTF8.GetMaxByteCount(text.Length);
        byte[]? rented = most > Short ? ArrayPool<byte>.Shared.Rent(most) : null;
        Span<byte> bytes = rented ?? stackalloc byte[Short];
        Push(state, bytes[..Encoding.UTF8.GetBytes(text, bytes)]);
        if (rented is not null)
            ArrayPool<byte>.Shared.Return(rented);
    }

    /// <summary>Converts an index relative to the top into an absolute one.</summary>
    public static int Absolute(nint state, int position) => position < 0 ? position + Top(state) + 1 : position;

    /// <summary>Compiles a chunk and pushes its function, or else the error message.</summary>
    public static bool Load(nint state, ReadOnlySpan<byte> code, string name)
    {
        byte[] title = [.. Encoding.UTF8.GetBytes(name), 0];
        fixed (
            byte* start = code,
                first = title
        )
            return Load(state, start, code.Length, first) == 0;
    }
}

/// <summary>The part of lua_Debug that tells where a function begins.</summary>
[StructLayout(LayoutKind.Explicit, Size = 120)]
internal unsafe struct FunctionInfo
{
    public const int LongestName = 60;

    /// <summary>0 for a whole file, negative for a native function.</summary>
    [FieldOffset(48)]
    public int FirstLine;

    /// <summary>The script's name, shortened if it is long, and a zero byte.</summary>
    [FieldOffset(56)]
    public fixed byte Script[LongestName];
}

internal enum GarbageStep
{
    Stop = 0,
    Restart = 1,
    Kilobytes = 3,
}

internal enum LuaKind
{
    None = -1,
    Nil,
    Boolean,
    Pointer,
    Number,
    Text,
    Table,
    Function,
    Object,
    Thread,
    Prototype,
    Native,
}
