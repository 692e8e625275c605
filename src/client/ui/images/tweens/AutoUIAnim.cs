using LuaRuntime;

/// <summary>Plays a view's panel animations when it opens and closes. It belongs on the view's root.</summary>
public class AutoUIAnim : ScriptComponent
{
    public List<Glider> openAnimList = [];
    public List<Glider> closeAnimList = [];

    [NotAuthored]
    public Dictionary<string, List<Glider>> allAnimList = [];

    /// <summary>Seconds until the view counts as closed, or as open.</summary>
    public float totalCloseAnimTime;
    public float totalOpenAnimTime;
    private Action? closeAnimCallBack;
    private LuaTable? luaTable;

    /// <summary>Plays the opening animations, then calls the table's "OnOpenAnimFinish" function.</summary>
    public void PlayOpenAnim(LuaTable? luaTable)
    {
        this.luaTable = luaTable;
        // A running close animation could outlast a shorter open animation and leave the open view invisible.
        foreach (Glider glider in closeAnimList ?? [])
            if (glider != null && !glider.IsDriven)
                glider.Halt();
        Step(closeAnimList, false, true);
        Step(openAnimList, true, false);
        if (luaTable is not null)
            Invoke(nameof(RaiseOpened), totalOpenAnimTime);
    }

    private void RaiseOpened()
    {
        using LuaFunction? finished = luaTable?.GetFunction("OnOpenAnimFinish");
        finished?.Call();
    }

    /// <summary>
    /// Plays the closing animations. The callback runs after the closing time, even if the view is hidden or reopened
    /// meanwhile.
    /// </summary>
    public void PlayCloseAnim(Action? closeCallBack)
    {
        Step(openAnimList, false, false);
        Step(closeAnimList, true, true);
        if (closeCallBack is null)
            return;
        closeAnimCallBack = closeCallBack;
        // This is not a tween, because scripts can kill or pause all tweens.
        Invoke(nameof(RaiseClosed), totalCloseAnimTime);
    }

    private void RaiseClosed() => closeAnimCallBack?.Invoke();

    private static void Step(List<Glider>? list, bool play, bool isCloseList)
    {
        foreach (Glider glider in list ?? [])
        {
            if (glider == null)
                continue;
            if (play || !glider.IsDriven)
                glider.SetEnable(play);
            if (play && !isCloseList && glider.IsDriven)
                glider.PlayForward();
        }
    }

    /// <summary>Enables or disables the first animation of this type that is registered under the name.</summary>
    public void PlayEnableAnim(string targetName, TweenType animType, bool enable)
    {
        Glider? found = allAnimList.GetValueOrDefault(targetName)?.Find(glider => glider.tweenType == animType);
        if (found != null)
            found.SetEnable(enable);
    }
}
