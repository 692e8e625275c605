/*
 * Installs the binder, binds a fresh Lua state and initialises the delegate factory before a test
 * body runs. On disposal the state is closed first, while its host still exists.
 */
using LuaRuntime;
using ScriptApi;

namespace Scripts.Tests;

/// <summary>A state in which the whole script API is registered.</summary>
public abstract class ApiTest : HostTest
{
    protected readonly LuaState State = new();

    protected ApiTest((int Width, int Height)? window = null, string? content = null)
        : base(content, size: window)
    {
        LuaBinder.Install();
        LuaBinder.Bind(State);
        DelegateFactory.Init();
    }

    public override void Dispose()
    {
        State.Dispose();
        base.Dispose();
    }
}
