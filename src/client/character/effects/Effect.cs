namespace VQ.Character;

/// <summary>
/// What combat actions use to flash or outline a character. It forwards to the components on its own object, and does
/// nothing where one is missing.
/// </summary>
public class Effect : ScriptComponent
{
    /// <summary>How many seconds a hit flash lasts.</summary>
    public const float C_OUTLINE_DURATION_TIME = 0.2f;
    public static readonly Color C_OULINE_COLOR = new(1f, 0.92156863f, 0.015686275f);

    private readonly List<SceneMaterial> _MainMaterials = [];

    public ModelOutline? ModelOutline { get; private set; }
    public HurtFlashWhite? HurtFlashWhite { get; private set; }

    /// <summary>Each skinned renderer's own copy of its first material.</summary>
    public IReadOnlyList<SceneMaterial> MainMaterials => _MainMaterials;

    public void Hurt(Color color, bool isTransition)
    {
        if (HurtFlashWhite != null)
            HurtFlashWhite.Handle(color, isTransition, C_OUTLINE_DURATION_TIME);
    }

    public void Outline(Color color, float range, bool isCloseOutline, bool isTransition, float dt)
    {
        if (ModelOutline != null)
            ModelOutline.Handle(color, dt, range, isCloseOutline, isTransition);
    }

    protected override void WhenCreated()
    {
        ModelOutline = GetComponent<ModelOutline>();
        HurtFlashWhite = GetComponent<HurtFlashWhite>();
        foreach (SkinnedRenderer skin in GetComponentsInChildren<SkinnedRenderer>())
            if (skin.Material != null)
                _MainMaterials.Add(skin.Material);
    }
}
