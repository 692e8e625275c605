using AS;

/// <summary>Dresses an <see cref="ActorAvatar"/>, and shows a button for each part that it can wear.</summary>
public class Entry : ScriptComponent
{
    /// <summary>The template of the skeleton.</summary>
    public SceneObject? mainObj;

    /// <summary>The indices of the parts that are worn at first.</summary>
    public List<int> initIndexArray = [];
    public List<CharacterElement> changeParts = [];
    public string StateName = "Run";

    private readonly ActorAvatar avatar = new();

    /// <summary>The clone of each part that was ever worn, by its template's name.</summary>
    private readonly Dictionary<string, CharacterElement> instantiatePartsDic = [];
    private Animator? animator;

    /// <summary>Clones a skeleton in front of the demo scenes' camera, facing it.</summary>
    internal static SceneObject SpawnSkeleton(SceneObject template) =>
        Instantiate(template, new Vector3(0f, -1.5f, -4.74f), Quaternion.Euler(0f, 180f, 0f));

    protected override void WhenStarted()
    {
        SceneObject skeleton = SpawnSkeleton(mainObj!);
        animator = skeleton.GetComponent<Animator>();
        avatar.AddPart(skeleton.GetComponent<CharacterElement>()!);
        foreach (int index in initIndexArray)
            Wear(changeParts[index]);
        avatar.GenerateAllParts();
    }

    protected override void EachGuiPass()
    {
        if (Button(0, "Play " + StateName) && animator != null)
            animator.Play(StateName, 0, 0f);
        for (int i = 0; i < changeParts.Count; i++)
        {
            if (!Button(i + 1, changeParts[i].Name))
                continue;
            Wear(changeParts[i]);
            avatar.GenerateAllParts();
        }
    }

    private static bool Button(int row, string text) => Gui.Button(new(50f, 50f + 50f * row, 300f, 50f), text);

    private void Wear(CharacterElement template)
    {
        if (!instantiatePartsDic.TryGetValue(template.Name, out CharacterElement? part))
            instantiatePartsDic[template.Name] = part = Instantiate(template.Owner).GetComponent<CharacterElement>()!;
        avatar.AddPart(part);
    }
}
