using Stage.UI;
using VQ.AB;

namespace VQ.Manager;

// The root with its layers, and how they fit the screen.
public static partial class VQ_ViewManager
{
    internal const string RootName = "UI";
    internal const string DontDelRootName = "UIDontDel";
    internal const string EventSystemName = "EventSystem";
    private const int DesignWidth = 1920;
    private const int DesignHeight = 1080;

    [PerHost]
    private static SceneObject? mRoot;

    [PerHost]
    private static SceneObject? mDontDelRoot;

    [PerHost]
    private static SceneObject? mTagNormal;

    [PerHost]
    private static SceneObject? mTagForward;

    [PerHost]
    private static SceneNode? mTagCache;

    [PerHost]
    private static Canvas? mRootCanavas;

    [PerHost]
    private static CanvasScaler? mTagCanvasScaler;

    [PerHost]
    private static Camera? mUICamera;

    static VQ_ViewManager()
    {
        if (StageHost.IsRunning)
            Adopt(SceneObject.Find(RootName));
    }

    public static SceneObject? root
    {
        get => mRoot;
        set => mRoot = value;
    }
    public static Canvas? rootCanvas
    {
        get => mRootCanavas;
        set => mRootCanavas = value;
    }

    /// <summary>Survives scene loads. Made when first asked for.</summary>
    public static SceneObject? rootDontDel
    {
        get
        {
            if (mDontDelRoot == null)
                CreateDontDelRoot();
            return mDontDelRoot;
        }
        set => mDontDelRoot = value;
    }

    public static RectNode? RootTransform => mRoot == null ? null : mRoot.Node as RectNode;
    public static CanvasScaler? TagCanvasScaler => mTagCanvasScaler;
    public static float TagCanvasScalerX => mTagCanvasScaler!.ReferenceResolution.X;
    public static float TagCanvasScalerY => mTagCanvasScaler!.ReferenceResolution.Y;
    public static Camera? uiCamera => mUICamera;

    /// <summary>The screen in units of the user interface.</summary>
    public static int ScreenWidth => Units(mUICamera!.PixelWidth);
    public static int ScreenHeight => Units(mUICamera!.PixelHeight);

    /// <summary>Converts pixels to whole units, rounding down but tolerating floating-point error.</summary>
    private static int Units(int pixels) => (int)MathF.Round(pixels / mRootCanavas!.ScaleFactor, 2);

    /// <summary>Finds or makes the root, the root that survives scenes, and the event system.</summary>
    public static void Init()
    {
        if (mRoot == null)
        {
            // The views under the previous root were destroyed with its scene.
            mViews.RemoveAll(one => one.view == null);
            mCacheViewNames.RemoveAll(name => Get(name, out _, out _) == null);
            mRoot = FindOrMake(RootName);
        }
        if (mRoot == null)
            DebugLog.Error("UI Root Missing :" + RootName);
        else
        {
            Adopt(mRoot);
            SetCanvasScaler();
            if (mTagNormal != null)
                FormatRectTransform(mTagNormal.Node as RectNode);
            if (mTagForward != null)
                FormatRectTransform(mTagForward.Node as RectNode);
        }
        if (mDontDelRoot == null)
            CreateDontDelRoot();
        FindOrMake(EventSystemName);
    }

    public static void CreateDontDelRoot()
    {
        mDontDelRoot = FindOrMake(DontDelRootName);
        if (mDontDelRoot == null)
            DebugLog.Error("UI Dont Destroy Root Missing :" + DontDelRootName);
        else
            StageObject.KeepAcrossScenes(mDontDelRoot);
    }

    private static SceneObject? FindOrMake(string name)
    {
        SceneObject? found = SceneObject.Find(name);
        if (found != null)
            return found;
        found = VQ_SceneObject_AB.InstantiateLua(PackagedResources.Load<SceneObject>(name));
        if (found != null)
            found.Name = name;
        return found;
    }

    private static void Adopt(SceneObject? found)
    {
        mRoot = found;
        if (found == null)
            return;
        mTagNormal = Util.Child(found, "Normal");
        mTagForward = Util.Child(found, "Forward");
        mTagCache = found.Node.Find("Cache");
        mUICamera = VQ_Base.FindProperty<Camera>(found.Node, "UICamera");
        mRootCanavas = found.GetComponent<Canvas>();
        mTagCanvasScaler = found.GetComponent<CanvasScaler>();
        if (found.GetComponent<ScreenWatch>() == null)
            found.AddComponent<ScreenWatch>();
    }

    /// <summary>Returns the pixels of a screen of this size for each one of the design resolution.</summary>
    internal static float ScaleOf(int width, int height) =>
        MathF.Min((float)width / DesignWidth, (float)height / DesignHeight);

    /// <summary>
    /// Keeps the whole design resolution visible, adding width on a wider screen and height on a narrower one.
    /// </summary>
    private static void SetCanvasScaler()
    {
        if (mTagCanvasScaler == null)
            return;
        int width = Screen.Width;
        int height = Screen.Height;
        if (width * DesignHeight < height * DesignWidth)
        {
            mTagCanvasScaler.MatchWidthOrHeight = 1f;
            int fitting = (height * DesignWidth + width - 1) / width;
            if (fitting >= DesignHeight)
                mTagCanvasScaler.ReferenceResolution = new(DesignWidth, fitting);
        }
        else
        {
            mTagCanvasScaler.MatchWidthOrHeight = 0f;
            int fitting = (width * DesignHeight + height - 1) / height;
            if (fitting >= DesignWidth)
                mTagCanvasScaler.ReferenceResolution = new(fitting, DesignHeight);
        }
    }

    /// <summary>Reapplies the canvas scale and the safe area. Call it when the screen may have changed.</summary>
    public static void SetAllViewFitScreen()
    {
        if (mRoot == null)
            return;
        SetCanvasScaler();
        foreach (SceneNode view in NormalViews())
            VQ_NativeManager.GetInstance().SetSafeScreen(view.Owner);
    }

    /// <summary>Fits all open views, including those of the other layers, to a screen that has changed.</summary>
    internal static void FitToNewScreen()
    {
        SetAllViewFitScreen();
        foreach (View open in mViews.ToArray())
            if (open.view != null && open.luaTable is not null && !IsNormal(open.view.Node))
                VQ_NativeManager.GetInstance().SetSafeScreen(open.view.Owner);
    }

    private static bool IsNormal(SceneNode view) => mTagNormal != null && view.Parent == mTagNormal.Node;

    /// <summary>Returns a copy, because acting on one view can run scripts that open or close others.</summary>
    private static SceneNode[] NormalViews() => mTagNormal == null ? [] : [.. mTagNormal.Node.Children];

    /// <summary>Stretches the rectangle over its whole parent.</summary>
    public static void FormatRectTransform(RectNode? rect)
    {
        if (rect == null)
            return;
        rect.AnchorMin = Vector2.Zero;
        rect.AnchorMax = Vector2.One;
        rect.Pivot = new(0.5f, 0.5f);
        (rect.LocalScale, rect.LocalRotation) = (Vector3.One, Quaternion.Identity);
        (rect.AnchoredPosition3D, rect.SizeDelta) = (Vector3.Zero, Vector2.Zero);
    }

    public static void CopyRectTransform(RectNode source, RectNode target)
    {
        target.AnchorMin = source.AnchorMin;
        target.AnchorMax = source.AnchorMax;
        target.Pivot = source.Pivot;
        (target.LocalScale, target.LocalRotation) = (source.LocalScale, source.LocalRotation);
        (target.AnchoredPosition3D, target.SizeDelta) = (source.AnchoredPosition3D, source.SizeDelta);
    }

    /// <summary>A copy of the template below the parent, or at the scene's root.</summary>
    public static SceneObject? UIAddChild(SceneObject? parent, SceneObject? prefab) =>
        parent == null
            ? VQ_SceneObject_AB.InstantiateLua(prefab)
            : VQ_SceneObject_AB.InstantiateLua(prefab, parent.Node);

    /// <summary>
    /// Where the main camera sees a point, in units of the user interface from the lower left corner.
    /// </summary>
    public static Vector3 ConvertWorldPosition2ScreenPosition(Vector3 worldPos)
    {
        Camera? main = Camera.Main;
        if (main == null || mUICamera == null || mRootCanavas == null)
            return Vector3.Zero;
        Vector3 point = mUICamera.ViewportToScreenPoint(main.WorldToViewportPoint(worldPos));
        return new(point.X / mRootCanavas.ScaleFactor, point.Y / mRootCanavas.ScaleFactor, point.Z);
    }
}
