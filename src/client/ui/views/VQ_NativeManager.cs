using System.Text.Json;
using System.Text.Json.Nodes;

namespace VQ.Manager;

/// <summary>
/// Tracks the screen's safe area and applies it to the "SafeArea" and "SafeBG" children of views. When the screen
/// changes, scripts get the first chance to set the safe area.
/// </summary>
public partial class VQ_NativeManager : VQ_SingletonSceneObject<VQ_NativeManager>
{
    /// <summary>One screen. The anchors are fractions of it.</summary>
    public sealed class SafeScreen
    {
        /// <summary>Content keeps a little less distance from the cut-out than the whole inset.</summary>
        private const float InsetShare = 0.9f;

        private static readonly JsonSerializerOptions Indented = new() { WriteIndented = true };

        public string name = "";
        public bool isSimulate;
        public int width;
        public int height;
        public ScreenOrientation orientation = ScreenOrientation.AutoRotation;
        public Vector2 anchorMin = Vector2.Zero;
        public Vector2 anchorMax = Vector2.One;

        /// <summary>Copies everything except the name and the orientation.</summary>
        public void CloneWith(SafeScreen source)
        {
            isSimulate = source.isSimulate;
            width = source.width;
            height = source.height;
            anchorMin = source.anchorMin;
            anchorMax = source.anchorMax;
        }

        /// <summary>
        /// Returns the horizontal offset from the cut-out in pixels. Negative values are to the left.
        /// </summary>
        public int GetOffsetWithLandscape(bool isLandscapeRight) =>
            (int)
                MathF.Floor(
                    isLandscapeRight ? (1f - anchorMax.X) * width * InsetShare : anchorMin.X * -width * InsetShare
                );

        public override string ToString() => JsonNode.Parse(JsonFields.Write(this))!.ToJsonString(Indented);

        public void LogString() { }
    }

    public static readonly SafeScreen developSafeScreen = new()
    {
        name = "Develop",
        width = 1920,
        height = 1080,
    };
    public static readonly List<SafeScreen> simulateSafeScreen =
    [
        Simulated("IPhone XR", 1792, 828, 0.05f),
        Simulated("IPhone X / XS", 2436, 1125, 0.05f),
        Simulated("IPhone XS MAX", 2688, 1242, 0.05f),
        Simulated("MI 10", 2340, 1080, 0.0385f),
    ];

    [PerHost]
    public static SafeScreen lastRunSafeScreen { get; set; } = FirstRun();

    private static SafeScreen FirstRun() =>
        new()
        {
            name = "LastRun",
            width = developSafeScreen.width,
            height = developSafeScreen.height,
        };

    private static SafeScreen Simulated(string name, int width, int height, float inset) =>
        new()
        {
            name = name,
            isSimulate = true,
            width = width,
            height = height,
            anchorMin = new(inset, 0f),
            anchorMax = new(1f - inset, 1f),
        };

    private bool isLandscapeRight = true;
    private Action? changeOrientationCB;

    /// <summary>For scripts, which share JSON records through it.</summary>
    [NotAuthored]
    public VQ_ObjectPoolEx<OrderedDictionary<string, object?>> JsonDataPool { get; set; } = new();

    protected override void WhenCreated() => OnScreenChangedWithNative();

    public void OnScreenChanged() => OnScreenChangedWithNative();

    /// <summary>Asks the scripts to set the safe area. If they return false, the display's safe area is used.</summary>
    private void OnScreenChangedWithNative()
    {
        if (
            Util.CallMethod("GameSDK", "OnScreenChangedWithNative", Screen.Width, Screen.Height, Screen.SafeArea)
            is [false, ..]
        )
            SetLastRunSafeScreen();
    }

    public void SetLastRunSafeScreen() => lastRunSafeScreen = GetSafeArea("LastRun");

    /// <summary>Applies the whole inset to both sides, so that the area is centred in either orientation.</summary>
    private static SafeScreen GetSafeArea(string name)
    {
        Vector2 share = new(Screen.SafeArea.Width / Screen.Width, Screen.SafeArea.Height / Screen.Height);
        return new()
        {
            name = name,
            width = Screen.Width,
            height = Screen.Height,
            orientation = Screen.Orientation,
            anchorMin = Vector2.One - share,
            anchorMax = share,
        };
    }

    public void UpdateLastRunSafeScreen(float minX, float minY, float maxX, float maxY)
    {
        SafeScreen screen = lastRunSafeScreen;
        screen.isSimulate = false;
        screen.width = Screen.Width;
        screen.height = Screen.Height;
        screen.orientation = Screen.Orientation;
        (screen.anchorMin, screen.anchorMax) = (new(minX, minY), new(maxX, maxY));
    }

    public bool GetIsSimulateSafeScreen() => lastRunSafeScreen.isSimulate;

    public int GetOffsetSafeScreen() => lastRunSafeScreen.GetOffsetWithLandscape(isLandscapeRight);

    public bool GetIsLandscapeRight() => isLandscapeRight;

    public void SetIsLandscapeRight(bool value)
    {
        isLandscapeRight = value;
        changeOrientationCB?.Invoke();
    }

    public void SetChangeOrientationCB(Action? callback) => changeOrientationCB = callback;

    /// <summary>
    /// "SafeArea" shrinks to the safe area; "SafeBG" keeps the design's proportions and covers the whole screen.
    /// </summary>
    public void SetSafeScreen(SceneObject parent)
    {
        SafeScreen screen = lastRunSafeScreen;
        if (screen.width != Screen.Width || screen.height != Screen.Height || screen.orientation != Screen.Orientation)
            OnScreenChangedWithNative();
        screen = lastRunSafeScreen;
        if (parent.Node.Find("SafeArea") is RectNode area)
            Place(area, screen.anchorMin, screen.anchorMax, Vector2.Zero);
        if (parent.Node.Find("SafeBG") is not RectNode background)
            return;
        int across = screen.width * developSafeScreen.height;
        int up = screen.height * developSafeScreen.width;
        if (up < across)
            Place(
                background,
                new(0f, 0.5f),
                new(1f, 0.5f),
                new(0f, Covering(across, developSafeScreen.width, developSafeScreen.height))
            );
        else if (up == across)
            Place(background, Vector2.Zero, Vector2.One, Vector2.Zero);
        else
            Place(
                background,
                new(0.5f, 0f),
                new(0.5f, 1f),
                new(Covering(up, developSafeScreen.height, developSafeScreen.width), 0f)
            );
    }

    private static int Covering(int pixels, int per, int least) => Math.Max(least, (pixels + per - 1) / per);

    private static void Place(RectNode rect, Vector2 anchorMin, Vector2 anchorMax, Vector2 sizeDelta)
    {
        rect.AnchorMin = anchorMin;
        rect.AnchorMax = anchorMax;
        rect.AnchoredPosition = Vector2.Zero;
        rect.SizeDelta = sizeDelta;
    }
}
