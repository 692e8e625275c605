using LuaRuntime;
using Stage.UI;
using VQ.AB;
using VQ.Lua;
using VQ.UI;

namespace VQ.Manager;

/// <summary>
/// Owns the UI root and all open views. Lua views are opened by template name. On closing they are destroyed or cached,
/// according to the template's <see cref="VQ_UILayerSetting"/>.
/// </summary>
public static partial class VQ_ViewManager
{
    private const string LoadingView = "UILoadingView";

    /// <summary>An open or cached view. C# views have no script table.</summary>
    public sealed class View(VQ_ViewBase view, VQ_UILayerSetting? setting, LuaTable? luaTable)
    {
        public VQ_ViewBase view { get; } = view;
        public VQ_UILayerSetting? setting { get; } = setting;
        public LuaTable? luaTable { get; } = luaTable;

        /// <summary>Counts how often the view was reopened, so that a pending close can detect it.</summary>
        internal int Reopened;

        /// <summary>The clickable backdrop, or null.</summary>
        internal VQ_UIButton? Mask;
    }

    public delegate void OnViewChange();

    [PerHost]
    private static readonly List<View> mViews = [];

    [PerHost]
    private static readonly List<string> mCacheViewNames = [];

    /// <summary>For scripts to set and call; nothing here calls it.</summary>
    [PerHost]
    public static OnViewChange? onViewChange { get; set; }

    private static readonly Color defaultMaskColor = new(0.7f, 0.7f, 0.7f, 0.7f);

    public static Color getDefaultMaskColor() => defaultMaskColor;

    /// <summary>
    /// Opens the view, or restores it if it is open or cached, and brings it to the top of its layer.
    /// </summary>
    /// <returns>Null if the template does not exist.</returns>
    public static VQ_LuaBehaviour? Open(string uiName, LuaTable luaTable)
    {
        if (mRoot == null)
        {
            VQDebug.LogName("VQ_ViewManager", "Init()");
            Init();
        }
        else
            SetAllViewFitScreen();

        VQ_LuaBehaviour? open = Get(uiName, out View? record, out _);
        if (open == null)
            return OpenNew(uiName, luaTable);
        OutFromCache(record!, uiName);
        return open;
    }

    private static VQ_LuaBehaviour? OpenNew(string uiName, LuaTable luaTable)
    {
        SceneObject? template = VQ_SceneObject_AB.LoadTemplate<SceneObject>(uiName);
        if (template == null)
        {
            DebugLog.Error("UI加载资源错误：" + uiName);
            return null;
        }
        SceneObject? layer = LayerFor(uiName, luaTable);
        bool hasMask = ScriptReturnsTrue(luaTable, "GetIsAddMask");
        SceneObject go = UIAddChild(layer, template)!;
        go.Name = uiName;
        Show(go);

        VQ_LuaBehaviour view = go.AddComponent<VQ_LuaBehaviour>();
        VQ_UILayerSetting? setting = go.GetComponent<VQ_UILayerSetting>();
        view.Attach(uiName, luaTable);
        View record = new(view, setting, luaTable);
        if (hasMask)
            record.Mask = AddMask(go, record);
        mViews.Add(record);
        VQ_ViewBase.InternalOpened(view);
        // The view may have closed itself in its open hook.
        if (mViews.Contains(record) && go.Node.Parent != mTagCache)
            go.Node.SetAsLastSibling();
        return view;
    }

    private static SceneObject? LayerFor(string uiName, LuaTable luaTable)
    {
        bool isForward = ScriptReturnsTrue(luaTable, "GetIForward");
        return uiName == LoadingView ? ShowDontDelRoot()
            : isForward ? mTagForward
            : mTagNormal;
    }

    /// <summary>Activates the persistent root, under which the loading view survives scene changes.</summary>
    private static SceneObject? ShowDontDelRoot()
    {
        SceneObject? root = rootDontDel;
        if (root != null)
            root.SetActive(true);
        return root;
    }

    private static bool ScriptReturnsTrue(LuaTable table, string function)
    {
        using LuaFunction? question = table.GetFunction(function);
        return question?.Invoke<object?>() is true;
    }

    private static void Show(SceneObject go)
    {
        VQ_NativeManager.GetInstance().SetSafeScreen(go);
        AutoUIAnim? animation = go.GetComponent<AutoUIAnim>();
        if (animation != null)
            animation.PlayOpenAnim(null);
    }

    /// <summary>The view keeps the script table that it was first opened with.</summary>
    private static void OutFromCache(View record, string uiName)
    {
        record.Reopened++;
        SceneObject go = record.view.Owner;
        SceneObject? layer = LayerFor(uiName, record.luaTable!);
        if (layer != null)
            go.Node.SetParent(layer.Node, false);
        go.SetActive(true);
        if (record.Mask != null)
            record.Mask.Interactable = true;
        Show(go);
        mCacheViewNames.Remove(uiName);
        go.Node.SetAsLastSibling();
    }

    /// <summary>
    /// Adds a dark backdrop behind the view. If the template enables it, the first click asks the script to close the
    /// view. Later clicks are ignored until the view is opened again.
    /// </summary>
    private static VQ_UIButton? AddMask(SceneObject go, View record)
    {
        SceneNode? behind = go.Node.Find("SafeBG");
        SceneObject? mask = UIAddChild(
            behind == null ? go : behind.Owner,
            VQ_SceneObject_AB.LoadTemplate<SceneObject>("UIBackground")
        );
        if (mask == null)
            return null;
        Image? image = mask.GetComponent<Image>();
        if (image != null)
            image.Color = VQ_UILayerSetting.MaskColor;
        mask.Name = "Mask";
        mask.Node.SetAsFirstSibling();
        if (record.setting == null || !record.setting.ClickMaskCloseView)
            return null;
        VQ_UIButton button = mask.AddComponent<VQ_UIButton>();
        button.OnClick.AddListener(() =>
        {
            using LuaFunction? close = record.luaTable!.GetFunction("ClickMaskCloseView");
            if (close is null)
                return;
            int reopened = record.Reopened;
            close.Call();
            if (button != null && record.Reopened == reopened)
                button.Interactable = false;
        });
        return button;
    }

    public static void Close(VQ_ViewBase? view) => Close(view, false);

    /// <param name="isForceClose">Skips the closing animation.</param>
    public static void Close(VQ_ViewBase? view, bool isForceClose)
    {
        if (view == null)
            return;
        if (view.Owner.Name == LoadingView && mDontDelRoot != null)
            mDontDelRoot.SetActive(false);
        // The view may be opened again by its own close hook, or while its closing animation runs.
        View? record = RecordOf(view);
        int reopened = record?.Reopened ?? 0;
        VQ_ViewBase.InternalClosed(view);
        AutoUIAnim? animation = view.GetComponent<AutoUIAnim>();
        if (animation == null || isForceClose)
            CloseUnlessReopened();
        else if (!WasReopened())
            animation.PlayCloseAnim(CloseUnlessReopened);

        bool WasReopened() => record is not null && record.Reopened != reopened;

        void CloseUnlessReopened()
        {
            if (view != null && !WasReopened())
                CacheOrClose(view);
        }
    }

    private static void CacheOrClose(VQ_ViewBase view)
    {
        if (!TryMoveToCache(view))
            FinalClose(view);
    }

    /// <summary>Caches the view if its settings ask for it and it has a name to be reopened by.</summary>
    private static bool TryMoveToCache(VQ_ViewBase view)
    {
        VQ_UILayerSetting? setting = RecordOf(view)?.setting;
        if (view is not VQ_LuaBehaviour || setting == null || setting.DelMode != VQ_UILayerSetting.ViewDelModeE.Cache)
            return false;
        string? name = view.GetViewPrefabName();
        if (string.IsNullOrEmpty(name))
            return false;
        view.Node.SetParent(mTagCache, false);
        view.Owner.SetActive(false);
        // An impatient player closes a view again while its closing animation runs.
        if (!mCacheViewNames.Contains(name))
            mCacheViewNames.Add(name);
        return true;
    }

    private static void FinalClose(VQ_ViewBase view)
    {
        int index = mViews.FindLastIndex(one => one.view == view);
        if (index >= 0)
        {
            mViews.RemoveAt(index);
            VQ_SceneObject_AB.DestroyLua(view.Owner);
        }
        SetAllViewFitScreen();
    }

    /// <summary>Destroys all open and cached views immediately, without calling their close hooks.</summary>
    public static void CloseAll()
    {
        while (mViews.Count > 0)
        {
            View last = mViews[^1];
            mViews.RemoveAt(mViews.Count - 1);
            if (last.view != null)
                VQ_SceneObject_AB.DestroyLua(last.view.Owner);
        }
        mCacheViewNames.Clear();
    }

    public static bool IsInCache(string viewName) => mCacheViewNames.Contains(viewName);

    private static View? RecordOf(VQ_ViewBase view) => mViews.FindLast(one => one.view == view);

    private static VQ_LuaBehaviour? Get(string uiName, out View? record, out int index)
    {
        index = mViews.FindLastIndex(one => one.view != null && one.view.GetViewPrefabName() == uiName);
        record = index < 0 ? null : mViews[index];
        index = Math.Max(0, index);
        return record?.view as VQ_LuaBehaviour;
    }

    public static void BringToTop(VQ_ViewBase view) => view.Node.SetAsLastSibling();

    public static void BringToDown(VQ_ViewBase view) => view.Node.SetAsFirstSibling();

    public static void HideNormalUI() => SetNormalUI(false);

    public static void ShowNormalUI() => SetNormalUI(true);

    private static void SetNormalUI(bool active)
    {
        foreach (SceneNode view in NormalViews())
            view.Owner.SetActive(active);
    }

    /// <summary>Plays the view's closing animation and leaves the view open.</summary>
    public static void HideUI(VQ_ViewBase view)
    {
        AutoUIAnim? animation = view.GetComponent<AutoUIAnim>();
        if (animation != null)
            animation.PlayCloseAnim(null);
    }

    public static void ShowUI(VQ_ViewBase view)
    {
        AutoUIAnim? animation = view.GetComponent<AutoUIAnim>();
        if (animation != null)
            animation.PlayOpenAnim(null);
    }

    /// <summary>Does nothing. It exists because scripts call it.</summary>
    public static void DisableMask() { }
}
