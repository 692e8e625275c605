using VQ.Manager;
using VQ.UI;

/// <summary>A health bar that a material of its own draws.</summary>
public class BloodImage : VQ_UIImage
{
    private SceneMaterial? own;

    /// <summary>
    /// 0 to 1. Setting these alone shows nothing yet: they reach the material at the start, or through the functions
    /// below.
    /// </summary>
    public float bloodValue { get; set; } = 1f;
    public float shieldValue { get; set; }
    public float uvCount { get; set; } = 1f;

    // A button or cell that stops being grey gives its graphics their default back.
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
        // Below a mask a copy of the material is drawn.
        if (IsActive() && MaterialForRendering is var drawn && drawn != null)
            drawn.SetFloat(property, value);
    }

    protected override void WhenDestroyed()
    {
        base.WhenDestroyed();
        Destroy(own);
    }
}
