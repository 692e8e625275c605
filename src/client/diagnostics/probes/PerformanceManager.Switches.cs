/*
 * Builds and draws a list of buttons that turn renderers, effects, animations, particles and UI
 * off and on in the running scene. ResetSwitches fills the list for each newly set up scene, and
 * DrawSwitches then draws it in every GUI pass while the panel is open, calling an entry's Flip
 * when its button is pressed. A non-empty canvases array replaces the list with one button per
 * canvas until the user goes back or the scene is set up again.
 */
using Stage.UI;

// Switches that hide one kind of thing at a time, to find out what makes a scene slow.
public partial class PerformanceManager
{
    private const float SwitchSpacing = 45f;

    /// <summary>Hides all components of a kind, and later shows those same ones again.</summary>
    private sealed class Switch<T>(string label, Func<T[]> collect, Action<T, bool> show)
        where T : Component
    {
        /// <summary>
        /// Collected at once, so that IsEmpty can answer before the first flip.
        /// </summary>
        private T[] members = collect();
        private bool isShown = true;

        public bool IsEmpty => members.Length == 0;
        public string Label => isShown ? $"Hide {label} " : $"Show {label} {members.Length}";

        /// <summary>
        /// Collects afresh only when hiding, so new objects are included. Showing reuses that array
        /// and so leaves alone what was already off. Members destroyed in between are skipped,
        /// though the label still counts them.
        /// </summary>
        public void Flip()
        {
            if (isShown)
                members = collect();
            isShown = !isShown;
            foreach (T member in members)
                if (member != null)
                    show(member, isShown);
        }
    }

    /// <summary>
    /// The label is a function because its text changes with the state, as from "Hide SMR " to
    /// "Show SMR 12". A Flip must not add or remove entries, since DrawSwitches is enumerating the
    /// list when it calls one.
    /// </summary>
    private readonly List<(Func<string> Label, Action Flip)> switches = [];
    private Canvas[] canvases = [];
    private Shader? overdrawShader;
    private SceneObject? uiRoot;
    private bool showsOverdraw;
    private bool showsUI;

    /// <summary>
    /// Draws the switches, or the list of canvases, from this height downwards. Call it in a GUI pass.
    /// </summary>
    public void DrawSwitches(float top)
    {
        Gui.Color = Color.Red;
        if (canvases.Length > 0)
            DrawCanvases(top);
        else
            foreach (var (index, (label, flip)) in switches.Index())
                if (Button(top + index * SwitchSpacing, label()))
                    flip();
        Gui.Color = Color.White;
    }

    private void DrawCanvases(float top)
    {
        // Emptying the array here also ends the loop below for this pass, and the next pass draws
        // the switches again.
        if (Button(top, "返回主测试界面"))
            canvases = [];
        foreach (Canvas canvas in canvases.Where(canvas => canvas != null))
        {
            top += SwitchSpacing;
            Gui.Color = canvas.Enabled ? Color.Yellow : Color.White;
            if (Button(top, (canvas.Enabled ? "隐藏 " : "显示 ") + canvas.Name))
                canvas.Enabled = !canvas.Enabled;
        }
    }

    private void ResetSwitches()
    {
        showsOverdraw = false;
        showsUI = true;
        canvases = [];
        // Taken once per scene and only from enabled effects, so that showing them again does not
        // turn on one that was off from the start.
        Behaviour[] imageEffects = [.. FindAll<Behaviour>().Where(found => found is IImageEffect && found.Enabled)];

        switches.Clear();
        switches.Add((() => showsOverdraw ? "Hide SceneOverDraw" : "Show SceneOverDraw ", FlipOverdraw));
        Add(new Switch<SkinnedRenderer>("SMR", () => FindAll<SkinnedRenderer>(), Activate));
        Add(new Switch<Behaviour>("ImageEffects", () => imageEffects, Enable), evenIfEmpty: false);
        Add(new Switch<MeshRenderer>("MeshRenderer", () => FindAll<MeshRenderer>(), Draw), evenIfEmpty: false);
        Add(new Switch<AnimationPlayer>("Animations", () => FindAll<AnimationPlayer>(), Enable));
        Add(new Switch<Animator>("Animators", () => FindAll<Animator>(), Enable));
        Add(new Switch<ParticleSystem>("PS", () => FindAll<ParticleSystem>(), Activate));
        switches.Add((() => showsUI ? "Hide All UI " : "Show All UI ", FlipUI));
        switches.Add((() => "Show UI List", () => canvases = FindAll<Canvas>()));

        void Add<T>(Switch<T> added, bool evenIfEmpty = true)
            where T : Component
        {
            if (evenIfEmpty || !added.IsEmpty)
                switches.Add((() => added.Label, added.Flip));
        }

        // Turns off the whole object, with its children and other components, whereas Enable and
        // Draw touch just the one component.
        static void Activate(Component member, bool on) => member.Owner.SetActive(on);
        static void Enable(Behaviour member, bool on) => member.Enabled = on;
        static void Draw(Renderer member, bool on) => member.Enabled = on;
    }

    /// <summary>The backgrounds stay black afterwards.</summary>
    private void FlipOverdraw()
    {
        showsOverdraw = !showsOverdraw;
        if (overdrawShader == null)
            overdrawShader = Shader.Find("test/overdraw");
        foreach (Camera camera in Camera.AllCameras)
        {
            camera.SetReplacementShader(showsOverdraw ? overdrawShader : null, "");
            if (!showsOverdraw)
                continue;
            camera.BackgroundColor = Color.Black;
            // A skybox would cover the black background. Other clear modes stay as they are.
            if (camera.ClearFlags == CameraClear.Skybox)
                camera.ClearFlags = CameraClear.SolidColor;
        }
    }

    private void FlipUI()
    {
        showsUI = !showsUI;
        // Kept in a field, so that showing the UI again does not depend on finding an object that
        // is hidden.
        if (uiRoot == null)
            uiRoot = SceneObject.Find("UI");
        if (uiRoot != null)
            uiRoot.SetActive(showsUI);
    }
}
