/// <summary>Flashes a character when it is hit. A black flash colour gives a plain white flash.</summary>
public class HurtFlashWhite : ExtraPassEffect
{
    public const string C_MATERIAL_NAME = "Mat_FlashWhiteAndBuff";

    private const float FlashStrength = 0.5f;

    private protected override string MaterialName => C_MATERIAL_NAME;

    public override void Reset(SceneMaterial mat)
    {
        mat.Color = Color.Black;
        mat.SetFloat(Strength, 0f);
    }

    /// <summary>
    /// Switches the flash on. With a transition it goes to <paramref name="color"/> over <paramref name="dt"/> seconds
    /// and then ends. Otherwise it stays on, and takes the colour only if <paramref name="dt"/> is 0.
    /// </summary>
    public void Handle(Color color, bool isTransition, float dt)
    {
        for (int i = 0; i < Materials.Count; i++)
        {
            Materials[i].SetFloat(Strength, FlashStrength);
            if (dt == 0f)
                Materials[i].Color = color;
            else if (isTransition)
                TweenThenReset(i, color, dt);
        }
    }
}
