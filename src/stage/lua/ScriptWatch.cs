using System.Text;
using Stage;
using static LuaRuntime.Script;

namespace LuaRuntime;

/// <summary>
/// Tells the game's author of a script that does not return, since an endless loop freezes the game. Nothing can ask the
/// running state from another thread. So each call from C# notes its function, and the next call into C# adds the line.
/// </summary>
internal sealed unsafe class ScriptWatch : IDisposable
{
    /// <summary>Where a function begins, as "Logic/Bag:12".</summary>
    private sealed record Place(string Text);

    private const int LooksUntilLate = 10;

    /// <summary>A late script has until then to call into C#, which tells its line. A busy machine may not run it at once.</summary>
    private const int LooksUntilReported = 14;

    /// <summary>Recordings and tests step the clock, often on a busy machine.</summary>
    private const int StepsTakeLonger = 6;

    private readonly LuaState state;
    private readonly TimeSpan longest;
    private readonly Timer timer;
    private int looks;

    /// <summary>From then on until it is reported, by whichever thread comes first.</summary>
    private bool isLate;
    private volatile string? place;

    /// <param name="longest">How long a script may take before it is reported.</param>
    public ScriptWatch(LuaState state, TimeSpan longest)
    {
        this.state = state;
        this.longest = StageHost.Current.Clock.Step is null ? longest : longest * StepsTakeLonger;
        TimeSpan pause = this.longest / LooksUntilLate;
        timer = new Timer(_ => Look(), null, pause, pause);
    }

    public void Dispose() => timer.Dispose();

    /// <summary>
    /// For scripts that call the functions of others, such as the listeners of a beat: these are known by their own place.
    /// </summary>
    public static void Register(LuaState state)
    {
        ScriptRegistry r = new(state);
        r.BeginLibrary("Watch");
        r.Function("PlaceOf", s => Give<object?>(s, PlaceOf(s, 1) is { } text ? new Place(text) : null));
        r.Function(
            "Enter",
            s =>
            {
                if (state.Nesting == 1)
                    state.Watch?.Note((state.Objects.At(s, 1) as Place)?.Text);
                return 0;
            }
        );
        r.EndLibrary();
    }

    /// <summary>Null for a function of C# and for other values.</summary>
    public static string? PlaceOf(nint stack, int position)
    {
        if (Interpreter.Kind(stack, position) != LuaKind.Function)
            return null;
        Interpreter.Copy(stack, position);
        FunctionInfo info;
        fixed (byte* source = ">S\0"u8)
            Interpreter.GetInfo(stack, source, &info);
        if (info.FirstLine < 0)
            return null;
        ReadOnlySpan<byte> script = new(info.Script, FunctionInfo.LongestName);
        return $"{Encoding.UTF8.GetString(script[..script.IndexOf((byte)0)])}:{Math.Max(1, info.FirstLine)}";
    }

    /// <summary>Notes the place of what is called now.</summary>
    public void Note(string? called)
    {
        place = called;
        state.Called = 0;
    }

    /// <summary>Runs on the scripts' thread, at the first call into C# after each look.</summary>
    public void Answer()
    {
        state.IsAsked = false;
        if (isLate)
            Report();
    }

    private void Look()
    {
        bool hasAnswered = !state.IsAsked;
        state.IsAsked = true;
        int called = state.Called;
        if (called >= 0 || state.Nesting == 0)
        {
            // The complement stays there until something else is called.
            if (called >= 0)
                Interlocked.CompareExchange(ref state.Called, ~called, called);
            looks = 0;
            isLate = false;
            return;
        }
        // One long call into C#, such as a load, is not the script's fault.
        if (!hasAnswered && state.CallerNesting == state.Nesting)
            return;
        looks++;
        if (looks == LooksUntilLate)
            isLate = true;
        else if (looks >= LooksUntilReported)
            Report();
    }

    /// <summary>When the scripts' own thread reports, the terminal adds the line that runs now.</summary>
    private void Report()
    {
        if (!Interlocked.Exchange(ref isLate, false))
            return;
        string? function = ~state.Called is > 0 and var held ? state.Held.PlaceOf(held) : place;
        string subject = function is null ? "A script" : $"The function at {function}";
        DebugLog.Guard(() => DebugLog.Hint($"{subject} has not returned for {longest.TotalSeconds} seconds."));
    }
}
