using LuaRuntime;

/// <summary>
/// Calls <c>OnAnimatorStateChange(table, oldHash, newHash)</c> of a script table whenever the base layer of the
/// object's <see cref="PlayableAnimator"/> is in another state. The first old hash is -1.
/// </summary>
public class AnimatorStateListener : ScriptComponent
{
    public PlayableAnimator? _animator;

    private int _lastStateHash = -1;
    private LuaFunction? _onAnimatorStateChangeFunction;
    private LuaTable? _luaTable;

    /// <summary>Takes over the reference to the table, and releases the one before.</summary>
    public void Attach(LuaTable? luaTable)
    {
        if (!ReferenceEquals(luaTable, _luaTable))
            _luaTable?.Dispose();
        _luaTable = luaTable;
        FetchFunction();
    }

    protected override void WhenEnabled()
    {
        if (_animator == null)
            _animator = GetComponent<PlayableAnimator>();
        FetchFunction();
    }

    protected override void EachFrame()
    {
        if (_animator == null || _animator.runtimeAnimatorController == null)
            return;
        int state = _animator.GetCurrentAnimatorStateInfo(0).ShortNameHash;
        if (state == _lastStateHash)
            return;
        if (_onAnimatorStateChangeFunction is { IsAlive: true } function)
            function.Call(_luaTable, _lastStateHash, state);
        _lastStateHash = state;
    }

    protected override void WhenDestroyed() => Attach(null);

    private void FetchFunction()
    {
        _onAnimatorStateChangeFunction?.Dispose();
        _onAnimatorStateChangeFunction = _luaTable?.GetFunction("OnAnimatorStateChange");
    }
}
