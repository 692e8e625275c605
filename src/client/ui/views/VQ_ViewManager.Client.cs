using VQ.AB;
using VQ.UI;

namespace VQ.Manager;

// Views implemented in C# are opened by their class.
public static partial class VQ_ViewManager
{
    public static T? Get<T>()
        where T : VQ_ViewBase => Get<T>(out _, out _);

    public static bool Exist<T>()
        where T : VQ_ViewBase => Get<T>() != null;

    public static T? Get<T>(out View? record, out int index)
        where T : VQ_ViewBase
    {
        index = mViews.FindLastIndex(one => one.view != null && one.view.GetType() == typeof(T));
        record = index < 0 ? null : mViews[index];
        return record?.view as T;
    }

    /// <summary>Opens the view, or brings it to the top if it is already open.</summary>
    /// <returns>Null if the UI root or the template is missing.</returns>
    public static T? Open<T>()
        where T : VQ_ViewBase
    {
        if (mRoot == null)
        {
            DebugLog.Info("VQ_ViewManager.Init()");
            Init();
        }
        T? view = Get<T>();
        if (view == null)
            view = OpenNew<T>();
        if (view != null)
            view.Node.SetAsLastSibling();
        return view;
    }

    private static T? OpenNew<T>()
        where T : VQ_ViewBase
    {
        if (mRoot == null)
            return null;
        // Only an instance can supply the template, so create a temporary one. It recognizes this by being on the root.
        T asked = mRoot.AddComponent<T>();
        SceneObject? go = UIAddChild(
            typeof(T).IsAssignableTo(typeof(IForward)) ? mTagForward : mTagNormal,
            asked.GetViewPrefab()
        );
        StageObject.DestroyNow(asked);
        if (go == null)
        {
            DebugLog.Error("UI加载资源错误：" + typeof(T).Name);
            return null;
        }
        T view = go.AddComponent<T>();
        mViews.Add(new(view, go.GetComponent<VQ_UILayerSetting>(), null));
        VQ_ViewBase.InternalOpened(view);
        return view;
    }

    /// <summary>Destroys the view immediately, without calling its close hook.</summary>
    public static void Close<T>(Action? closedCallBack = null, bool showDisappearEffect = false)
        where T : VQ_ViewBase
    {
        T? view = Get<T>(out _, out int index);
        if (view == null)
            return;
        mViews.RemoveAt(index);
        VQ_SceneObject_AB.DestroyLua(view.Owner);
        closedCallBack?.Invoke();
    }

    public static void Replace<TClosed, TOpened>()
        where TClosed : VQ_ViewBase
        where TOpened : VQ_ViewBase => Close<TClosed>(() => Open<TOpened>(), true);

    public static void Toggle<T>()
        where T : VQ_ViewBase
    {
        if (Exist<T>())
            Close<T>(null, true);
        else
            Open<T>();
    }
}
