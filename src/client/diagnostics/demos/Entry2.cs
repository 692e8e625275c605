/// <summary>Assembles a new character with <see cref="CombineMesh"/> at each press, and shows the time.</summary>
public class Entry2 : ScriptComponent
{
    /// <summary>The template of the skeleton.</summary>
    public SceneObject? mainObj;

    /// <summary>The templates of the parts.</summary>
    public List<SceneObject> smrObjs = [];
    public string StateName = "Run";

    /// <summary>
    /// The animator of the newest skeleton, so "Play" reaches only that one. It is null until the
    /// first press of "Generate Role".
    /// </summary>
    private Animator? animator;
    private float _takeTime;

    protected override void EachGuiPass()
    {
        if (Button(50f, "Generate Role"))
            Generate();
        if (Button(100f, "Play") && animator != null)
            animator.Play(StateName, 0, 0f);
        // A button used as a label: its result is ignored. The time has up to seven significant
        // digits and reads 0 before the first press.
        Button(200f, $"It takes {_takeTime:G7}s");
    }

    private static bool Button(float y, string text) => Gui.Button(new(Screen.Width * 0.5f - 150f, y, 300f, 50f), text);

    private void Generate()
    {
        // Both readings stay double until they are subtracted; only the short difference is
        // narrowed to float, so a long uptime does not coarsen it.
        double startTime = Time.SinceStartAsDouble;
        SceneObject skeleton = Entry.SpawnSkeleton(mainObj!);
        animator = skeleton.GetComponent<Animator>();
        List<SceneObject> parts = smrObjs.ConvertAll(template => Instantiate(template));
        // Takes one renderer from each clone, the first that the search finds; a part's further
        // renderers are left out.
        CombineMesh.CombineObject(
            skeleton,
            [.. parts.Select(part => part.GetComponentInChildren<SkinnedRenderer>())],
            0
        );
        // Must come after the combining, which is handed the renderers of these clones.
        parts.ForEach(part => Destroy(part));
        _takeTime = (float)(Time.SinceStartAsDouble - startTime);
    }
}
