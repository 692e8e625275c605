using static QualityNewSetting;

/// <summary>
/// The starting tier of each class of devices, by GPU class and memory level, and the budgets of each tier.
/// </summary>
public class QualitySettingUIData : AssetObject
{
    public GpuAndRamConfigContainer? androidGpuLv1 = new();
    public GpuAndRamConfigContainer? androidGpuLv2 = new();
    public GpuAndRamConfigContainer? androidGpuLv3 = new();
    public GpuAndRamConfigContainer? androidGpuLv4 = new();
    public GpuAndRamConfigContainer? iosGpuLv1 = new();
    public GpuAndRamConfigContainer? iosGpuLv2 = new();
    public GpuAndRamConfigContainer? iosGpuLv3 = new();
    public GpuAndRamConfigContainer? iosGpuLv4 = new();
    public GpuAndRamConfigContainer? pcGpuLv1 = new();
    public GpuAndRamConfigDataItem? relatedItems;

    public override void OnSave() { }

    public override void OnLoad() { }

    public override void OnRelease() { }
}
