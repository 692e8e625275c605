using System.Collections;
using System.Diagnostics;
using VQ.AB;
using VQ.Manager;
using VQ.UI;
using VQ.Words;

namespace AppFrame;

// The steps from the end of the update to the running scripts, and the events sent to scripts afterwards.
public partial class GameManager
{
    /// <summary>How long script archives load before the next frame is shown.</summary>
    private const int ArchiveMilliseconds = 50;

    /// <summary>The longest that the update's picture stays for the driver, in seconds.</summary>
    private const float LongestPreparation = 3f;

    private static bool IsPreparing => StageHost.Current.Graphics.IsPreparingFirstDraws;

    public IReadOnlyDictionary<string, Action?> OnApplicationQuitDic => m_OnApplicationQuitDic;
    public bool IsCanQuit { get; set; }

    /// <summary>Only the first update round starts the game. Later rounds run while it is being played.</summary>
    private void OnUpdateFinish(int updateTimes, VQ_DownloadSkipReason reason)
    {
        DebugLog.Info($"OnUpdateFinish => {updateTimes} = {reason}\n");
        Update.OnUpdateFinish -= OnUpdateFinish;
        DebugLog.Guard(() => Update.OnPrepareResourceStart?.Invoke());
        StartFailure.Guard(OnGameInitResource);
    }

    private void OnGameInitResource()
    {
        VQ_BinaryConfig.GetInstance().LoadActionData();
        if (VQ_ResourceManager.EnableUseBundle)
        {
            VQ_ResourceManager_AB.GetInstance().Init(OnArchivesOpen);
            return;
        }
        VQ_ResourceManager.OnInit();
        StartStep(VQ_ResourceManager.LoadAllPermanentResourcesAsync(() => StartStep(OnGameInitLuaBundle())));
    }

    private void StartStep(IEnumerator step) => StartRoutine(StartFailure.Guard(step));

    private void OnArchivesOpen()
    {
        DebugLog.Info("VQ_ResourceManager_AB 初始化完成");
        RecordedDraws.PrepareLikely(); // again, because the update may have brought another list and other shaders
        VQ_SoundManager.GetInstance().OnInit();
        DebugLog.Info("VQ_SoundManager 初始化完成");
        VQ_TimeLineManager.GetInstance().OnInit();
        DebugLog.Info("VQ_TimeLineManager 初始化完成");
        BadWordManager.GetInstance().Init();
        DebugLog.Info("BadWordManager 初始化完成");
        DebugLog.Info("初始化完成");
        StartStep(OnGameInitLuaBundle());
    }

    private IEnumerator OnGameInitLuaBundle()
    {
        while (!m_luaRegisted)
            yield return null;
        List<string> names = Update.luaNameList;
        DebugLog.Info("准备 OnLoadLuaBundle : " + names.Count);
        yield return OnLoadLuaBundleAsync(names);
        DebugLog.Guard(() => Update.OnPrepareResourceFinish?.Invoke());
        while (Update.OffersRepair)
            yield return null;
        // The picture stays while the driver compiles what the game draws first, or the game would begin with jolts.
        for (float began = Time.SinceStart; IsPreparing && Time.SinceStart - began < LongestPreparation; )
            yield return null;
        // The window goes only when its last picture is drawn. The screen would be black while the scripts start.
        if (VQ_ViewManager.Exist<UIUpdateWindowView>())
            yield return new WaitForEndOfFrame();
        Update.CloseUI();
        OnGameStart();
    }

    /// <summary>
    /// Loads one archive after another, and gives the progress window a frame each time that <see
    /// cref="ArchiveMilliseconds"/> have passed. A stepped clock ignores the time, so that runs are deterministic.
    /// </summary>
    private static IEnumerator OnLoadLuaBundleAsync(List<string> names)
    {
        long began = Stopwatch.GetTimestamp();
        for (int done = 1; done <= names.Count; done++)
        {
            Finish(Scripts.AddLuaBundleAsync(names[done - 1]));
            DebugLog.Guard(() => Update.OnPrepareResourceProcess?.Invoke(done, names.Count));
            if (
                StageHost.Current.Clock.Step is not null
                || Stopwatch.GetElapsedTime(began).TotalMilliseconds < ArchiveMilliseconds
            )
                continue;
            yield return new WaitForEndOfFrame();
            began = Stopwatch.GetTimestamp();
        }
        yield return new WaitForEndOfFrame();
    }

    /// <summary>Runs a step to its end within this frame, and with it the loads that it waits for.</summary>
    private static void Finish(IEnumerator step)
    {
        while (step.MoveNext())
            if (step.Current is IEnumerator inner)
                Finish(inner);
            else if (step.Current is AsyncOperation load)
                _ = load.Loaded;
    }

    /// <summary>Loads all archives within this frame, without reporting progress.</summary>
    public IEnumerator OnLoadLuaBundle(List<string> names)
    {
        foreach (string name in names)
            Scripts.AddLuaBundle(name);
        yield return new WaitForEndOfFrame();
    }

    /// <summary>
    /// An error while running one of the files aborts the start. An error in a function that they define is only
    /// logged.
    /// </summary>
    private void OnGameStart()
    {
        if (m_mainCamera != null)
            m_mainCamera.Enabled = true;
        Scripts.InitStart();
        Scripts.DoFile("Logic/GameMain");
        Scripts.DoFile("Logic/Network");
        Util.CallMethod("GameMain", "StartUp");
        VQ_ClickFeedbackManager.GetInstance();
        m_gameStarted = true;
        NotifyOfBackground();
    }

    /// <summary>Scripts take it that they start in the foreground, and learn only of changes.</summary>
    private void NotifyOfBackground()
    {
        if (!Application.IsFocused)
            WhenFocused(false);
        if (StageHost.Current.IsPaused)
            WhenPaused(true);
    }

    private void NotifyScripts(string function, params object?[] arguments)
    {
        if (m_gameStarted)
            Util.CallMethod("GameMain", function, arguments);
    }

    protected override void WhenFocused(bool focused) => NotifyScripts("OnApplicationFocus", focused);

    protected override void WhenPaused(bool paused) => NotifyScripts("OnApplicationPause", paused);

    protected override void WhenQuitting() => NotifyScripts("OnApplicationQuit");

    /// <summary>Notifies the scripts. They cannot cancel the quit.</summary>
    private bool OnWantsToQuit()
    {
        NotifyScripts("OnWantsToQuit");
        return true;
    }

    protected override void WhenDestroyed()
    {
        Application.WantsToQuit -= OnWantsToQuit;
        LuaManager? scripts = ApplicationFrame.Scripts;
        if (scripts != null)
            scripts.Close();
        VQDebug.Log(this, "~GameManager was destroyed");
    }

    /// <summary>If an action is already registered under this name, the new one is ignored.</summary>
    public void AddOnApplicationQuit(string scriptName, Action? action) =>
        m_OnApplicationQuitDic.TryAdd(scriptName, action);

    public void ExecuteAllOnApplicationQuit()
    {
        foreach (Action? action in m_OnApplicationQuitDic.Values)
            action?.Invoke();
    }
}
