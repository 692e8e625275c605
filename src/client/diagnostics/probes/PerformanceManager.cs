/*
 * Counts frames against real time and draws the result on a button that opens and closes the
 * panel. SetUpScene stores the scene's name and rebuilds the switches, once at creation and again
 * after each scene load in Single mode. EachFrame updates FrameRate, which EachGuiPass reads along
 * with isOpen to decide what to draw.
 */
using System.Collections;
using Stage.Scenes;

/// <summary>
/// A panel at the top of the screen that shows the frame rate and, when pressed, offers frame-rate presets. It also
/// logs scene changes.
/// </summary>
public partial class PerformanceManager : ScriptComponent
{
    private const float ButtonWidth = 500f;
    private const float ButtonHeight = 40f;

    /// <summary>The seconds of real time between two measurements.</summary>
    public float m_UpdateInterval = 0.5f;

    /// <summary>If true, the open panel also has the rendering switches.</summary>
    public bool ShowsSwitches;

    private double measuredAt;
    private int frames;
    private bool isOpen;
    private string sceneName = "";
    private int photoIndex;

    public int FrameRate { get; private set; }

    /// <summary>A routine that writes the finished frame to the next "profiler_N.png".</summary>
    public IEnumerator TakeScreenshot()
    {
        // Reading the pixels must wait until the frame is fully drawn. As an iterator, the method
        // does nothing until it is run as a coroutine.
        yield return new WaitForEndOfFrame();
        Texture2D photo = new(Screen.Width, Screen.Height, TextureFormat.Rgb8);
        photo.ReadPixels(new(0, 0, photo.Width, photo.Height), 0, 0);
        byte[] png = photo.EncodeToPng();
        // The PNG bytes are a separate array by now, and the texture would otherwise stay in
        // memory after each shot.
        Destroy(photo);
        string folder =
            Application.Platform == PlatformKind.Android ? Application.PersistentDataPath + "/ProfilerPhoto/" : "";
        WholeFile.Write($"{folder}profiler_{photoIndex++}.png", png);
    }

    protected override void WhenCreated()
    {
        SceneManager.SceneLoaded += OnSceneLoaded;
        SceneManager.SceneUnloaded += OnSceneUnloaded;
        SceneManager.ActiveSceneChanged += OnActiveSceneChanged;
        // Fills in the name and the switches for the scene that is already active, without waiting
        // for a load event.
        SetUpScene(SceneManager.ActiveScene.Name);
    }

    /// <summary>
    /// The events are static and would keep calling this component after its destruction, so each
    /// subscription above needs its counterpart here.
    /// </summary>
    protected override void WhenDestroyed()
    {
        SceneManager.SceneLoaded -= OnSceneLoaded;
        SceneManager.SceneUnloaded -= OnSceneUnloaded;
        SceneManager.ActiveSceneChanged -= OnActiveSceneChanged;
    }

    /// <summary>
    /// Without this, the first measurement would start at time 0 and include the time before this
    /// component ran.
    /// </summary>
    protected override void WhenStarted() => BeginMeasuring();

    protected override void EachFrame()
    {
        frames++;
        double elapsed = Time.SinceStartAsDouble - measuredAt;
        if (elapsed <= m_UpdateInterval)
            return;
        // Divides by the time that really passed, which is a little over the interval, and cuts
        // off the fraction: 31 frames in 0.516 s give 60.
        FrameRate = (int)(frames / elapsed);
        BeginMeasuring();
    }

    protected override void EachGuiPass()
    {
        Gui.Color = Color.Yellow;
        if (Button(5f, $"{sceneName}#  {FrameRate} # {QualitySettings.VSyncCount}"))
            isOpen = !isOpen;
        if (isOpen)
        {
            if (Button(55f, "Super"))
                Application.TargetFrameRate = 60;
            if (Button(105f, "HIGH"))
                Application.TargetFrameRate = 30;
            // The switches start one row of 50 below "HIGH", at 155.
            if (ShowsSwitches)
                DrawSwitches(155f);
        }
        Gui.Color = Color.White;
    }

    /// <summary>
    /// Centred horizontally: on a screen 1920 wide, the left edge is at 710. The switches use it
    /// too.
    /// </summary>
    private static bool Button(float top, string label) =>
        Gui.Button(new((Screen.Width - ButtonWidth) / 2f, top, ButtonWidth, ButtonHeight), label);

    private void BeginMeasuring()
    {
        frames = 0;
        measuredAt = Time.SinceStartAsDouble;
    }

    private void SetUpScene(string name)
    {
        sceneName = name;
        ResetSwitches();
    }

    private void OnSceneLoaded(Scene scene, SceneLoadMode mode)
    {
        // An additive load keeps the name and the switches, including what they have hidden.
        if (mode != SceneLoadMode.Single)
            return;
        DebugLog.Error($"PM-sceneLoaded --- scene ={scene.Name},mode ={mode}");
        SetUpScene(scene.Name);
    }

    private void OnSceneUnloaded(Scene scene) => DebugLog.Error("PM-sceneUnloaded --- scene =" + scene.Name);

    private void OnActiveSceneChanged(Scene old, Scene now) =>
        DebugLog.Error($"PM-activeSceneChanged --- sceneA ={old.Name},sceneB ={now.Name}");
}
