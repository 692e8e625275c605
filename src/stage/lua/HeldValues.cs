using System.Collections.Concurrent;

namespace LuaRuntime;

/// <summary>
/// Reference counts for the Lua functions and tables that C# holds, by their registry index. The same value always gets
/// the same index, which is freed when its count reaches zero.
/// </summary>
internal sealed class HeldValues
{
    private readonly ConcurrentQueue<int> released = new();
    private readonly int numbers;
    private int[] holds = new int[256];
    private string?[] places = new string?[256];

    public int Count { get; private set; }

    public HeldValues(nint stack)
    {
        Interpreter.NewTable(stack, 0, 256);
        numbers = Interpreter.Hold(stack, Interpreter.Registry);
    }

    public int Hold(nint stack, int position)
    {
        Interpreter.Copy(stack, position);
        Interpreter.RawGet(stack, Interpreter.Registry, numbers);
        Interpreter.Copy(stack, -2);
        Interpreter.RawGet(stack, -2);
        int number = (int)Interpreter.ToNumber(stack, -1);
        Interpreter.Pop(stack);
        if (number == 0)
        {
            Interpreter.Copy(stack, -2);
            number = Interpreter.Hold(stack, Interpreter.Registry);
            Interpreter.Copy(stack, -2);
            Interpreter.Push(stack, number);
            Interpreter.RawSet(stack, -3);
            if (number >= holds.Length)
            {
                Array.Resize(ref holds, Math.Max(number + 1, holds.Length * 2));
                Array.Resize(ref places, holds.Length);
            }
            places[number] = ScriptWatch.PlaceOf(stack, -2);
            Count++;
        }
        Interpreter.Pop(stack, 2);
        holds[number]++;
        return number;
    }

    public void HoldAgain(int number) => holds[number]++;

    /// <summary>Where a held function begins, as "Logic/Bag:12". Null for other values. Any thread may ask.</summary>
    public string? PlaceOf(int number) => number < places.Length ? places[number] : null;

    /// <summary>Makes a function known by the place of another, for which it stands.</summary>
    public void SetPlace(int number, string? place) => places[number] = place;

    /// <summary>From any thread; takes effect at the next <see cref="ReleaseQueued"/>.</summary>
    public void Release(int number) => released.Enqueue(number);

    public void ReleaseQueued(nint stack)
    {
        while (released.TryDequeue(out int number))
        {
            if (--holds[number] > 0)
                continue;
            Interpreter.RawGet(stack, Interpreter.Registry, numbers);
            Interpreter.RawGet(stack, Interpreter.Registry, number);
            Interpreter.PushNil(stack);
            Interpreter.RawSet(stack, -3);
            Interpreter.Pop(stack);
            Interpreter.Release(stack, Interpreter.Registry, number);
            Count--;
        }
    }
}
