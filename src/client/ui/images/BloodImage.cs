using VQ.Manager;
using VQ.UI;

/// <summary>A health bar drawn by its own material instance.</summary>
public class BloodImage : VQ_UIImage
{
    private SceneMaterial? own;

    /// <summary>
    /// From 0 to 1. These properties reach the material only at start; use the Set methods afterwards.
    /// </summary>
    public float bloodValue { get; set; } = 1f;
    public float shieldValue { get; set; }
    public float uvCount { get; set; } = 1f;

    // Buttons and cells restore the default material when they stop being greyed out.
    public override SceneMaterial? DefaultMaterial => own != null ? own : base.DefaultMaterial;

    protected override void WhenStarted()
    {
        base.WhenStarted();
        SceneMaterial? shared = VQ_ResourceManager.LoadAsset<SceneMaterial>("BloodImage");
        if (shared == null)
            return;
        Material = own = new SceneMaterial(shared);
        SetUVCount(uvCount);
        SetBloodValue(bloodValue);
        SetShieldValue(shieldValue);
    }

    public void SetBloodValue(float value) => Show("_BloodFillAmount", bloodValue = value);

    public void SetShieldValue(float value) => Show("_ShieldFillAmount", shieldValue = value);

    public void SetUVCount(float value) => Show("_UVCount", uvCount = value);

    private void Show(string property, float value)
    {
        if (own == null)
            return;
        own.SetFloat(property, value);
        // Under a mask, a stencil variant of the material is drawn, so update that too.
        if (IsActive() && MaterialForRendering is var drawn && drawn != null)
            drawn.SetFloat(property, value);
    }

    protected override void WhenDestroyed()
    {
        base.WhenDestroyed();
        Destroy(own);
    }
}
