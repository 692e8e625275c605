using LuaRuntime;

namespace VQ.Manager;

/// <summary>
/// Forwards the events of cut-scene tracks to the script functions of the same names in the attached table. The table
/// is not passed to them, and an event without a function is dropped.
/// </summary>
public class VQ_TimeLineManager : VQ_SingletonSceneObject<VQ_TimeLineManager>
{
    private LuaTable? _LuaTable;

    /// <summary>The start calls this so that the singleton exists before any cut-scene.</summary>
    public void OnInit() { }

    public void Attach(LuaTable? luaScript)
    {
        if (!ReferenceEquals(_LuaTable, luaScript))
            _LuaTable?.Dispose();
        _LuaTable = luaScript;
    }

    public void ShowSkipButton(bool isShow, int timelineID) => Call(nameof(ShowSkipButton), isShow, timelineID);

    /// <param name="chatMenuId">-1 when the dialogue ends.</param>
    public void ShowDialogue(int chatMenuId) => Call(nameof(ShowDialogue), chatMenuId);

    public void StartAlphaFade(Color color, float start, float end, float durationTime) =>
        Call(nameof(StartAlphaFade), color, start, end, durationTime);

    public void ShowBossName(bool isShow, int timeLineId) => Call(nameof(ShowBossName), isShow, timeLineId);

    public void ShowDialogBubble(int id, bool isShow, int staus, Camera? camera) =>
        Call(nameof(ShowDialogBubble), id, isShow, staus, camera);

    public void PlayAction(int action, bool isPlay, int staus) => Call(nameof(PlayAction), action, isPlay, staus);

    public void TimeLineCurrencyProcessFrame(List<int>? p1, List<string>? p2, List<bool>? p3) =>
        Call(nameof(TimeLineCurrencyProcessFrame), p1, p2, p3);

    public void TimeLineCurrencyPause(List<int>? p1, List<string>? p2, List<bool>? p3) =>
        Call(nameof(TimeLineCurrencyPause), p1, p2, p3);

    private void Call(string name, params object?[] arguments)
    {
        using LuaFunction? function = _LuaTable?.GetFunction(name);
        function?.CallAll(arguments);
    }
}
