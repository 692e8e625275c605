/// <summary>Makes the silhouette of a character glow in a colour.</summary>
public class ModelOutline : ExtraPassEffect
{
    public const string C_MATERIAL_NAME = "Mat_Rim_add";

    private const float RestingFresnel = 4f;
    private static readonly int Fresnel = Shader.PropertyToId("_fresnel");

    private Color _OutlineColor;

    private protected override string MaterialName => C_MATERIAL_NAME;

    public override void Reset(SceneMaterial mat) => Show(mat, Color.White, 0f, RestingFresnel);

    public void Reset()
    {
        foreach (SceneMaterial material in Materials)
            Reset(material);
    }

    /// <summary>
    /// With a <paramref name="dt"/> of 0 this switches the outline on or off; closing needs another colour than the
    /// last call had. Otherwise it switches it on, and a transition pales it to white over that time and then ends it.
    /// </summary>
    /// <param name="range">The exponent of the glow: the higher it is, the thinner the outline.</param>
    public void Handle(Color color, float dt, float range, bool isCloseOutline, bool isTransition)
    {
        if (isCloseOutline && color.Near(_OutlineColor))
            return;
        _OutlineColor = color;
        for (int i = 0; i < Materials.Count; i++)
        {
            Show(Materials[i], color, dt == 0f && isCloseOutline ? 0f : 1f, range);
            if (dt != 0f && isTransition)
                TweenThenReset(i, Color.White, dt);
        }
    }

    private static void Show(SceneMaterial material, Color color, float strength, float fresnel)
    {
        material.Color = color;
        material.SetFloat(Strength, strength);
        material.SetFloat(Fresnel, fresnel);
    }
}
