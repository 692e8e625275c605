using LuaRuntime;

/// <summary>Stands on a view's root and plays the view's panel animations when it opens and closes.</summary>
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

    /// <summary>The table's function "OnOpenAnimFinish" is called when the view stands.</summary>
    public void PlayOpenAnim(LuaTable? luaTable)
    {
        this.luaTable = luaTable;
        // A closing that is under way would outlast a shorter opening, and leave an open view that nobody sees.
        foreach (Glider glider in closeAnimList ?? [])
            if (glider != null && !glider.IsDriven)
                glider.Halt();
        Step(closeAnimList, false, true);
        Step(openAnimList, true, false);
        if (luaTable is not null)
            Invoke(nameof(TellOpen), totalOpenAnimTime);
    }

    private void TellOpen()
    {
        using LuaFunction? finished = luaTable?.GetFunction("OnOpenAnimFinish");
        finished?.Call();
    }

    /// <summary>
    /// The callback comes after the view's closing time, also when the view is hidden or opened again until then.
    /// </summary>
    public void PlayCloseAnim(Action? closeCallBack)
    {
        Step(openAnimList, false, false);
        Step(closeAnimList, true, true);
        if (closeCallBack is null)
            return;
        closeAnimCallBack = closeCallBack;
        // Not a tween: scripts may end or pause all of those.
        Invoke(nameof(TellClosed), totalCloseAnimTime);
    }

    private void TellClosed() => closeAnimCallBack?.Invoke();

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

    /// <summary>Switches the first animation of that kind that is filed under the name.</summary>
    public void PlayEnableAnim(string targetName, TweenType animType, bool enable)
    {
        Glider? found = allAnimList.GetValueOrDefault(targetName)?.Find(glider => glider.tweenType == animType);
        if (found != null)
            found.SetEnable(enable);
    }
}
