using QualityX;
using VQ.Manager;

/// <summary>
/// Classifies the device by GPU and memory, applies its starting tier, and looks up the tiers' budgets.
/// </summary>
public partial class QualityNewSetting
{
    [PerHost]
    private static QualityNewSetting? instance;

    private QualitySettingUIData? projectorData;

    public static QualityNewSetting Instance => instance ??= new();

    private static QualitySettingX Tiers => QualitySettingX.Instance;

    /// <summary>Applies the device's default tier, or its best allowed one if that is lower.</summary>
    public void SetQuality()
    {
        GpuAndRamConfigData device = GetGpuAndRamConfigData();
        bool isCapped = device.highestQuality != QualityXLevel.NONE && device.defaultQuality < device.highestQuality;
        Tiers.SetGlobalQuality((int)(isCapped ? device.highestQuality : device.defaultQuality));
    }

    /// <summary>The record of this device. Where the content has none, it is a fresh one.</summary>
    public GpuAndRamConfigData GetGpuAndRamConfigData()
    {
        QualitySettingUIData? data = Load();
        if (data == null)
            return new();
        int gpu = Tiers.GetAutoLevelByGPU();
        if (gpu is < 0 or > 3)
            return data.iosGpuLv1?.RAMLv1 ?? new();
        GpuAndRamConfigContainer?[] classes =
        [
            data.androidGpuLv1,
            data.androidGpuLv2,
            data.androidGpuLv3,
            data.androidGpuLv4,
        ];
        GpuAndRamConfigContainer records = classes[gpu] ?? new();
        GpuAndRamConfigData?[] byMemory = [records.RAMLv1, records.RAMLv2, records.RAMLv3, records.RAMLv4];
        return byMemory[Tiers.GetMemoryLevel()] ?? new();
    }

    /// <summary>Also hands the budgets to the frame-rate watchdog, if it has none.</summary>
    public QualitySettingUIData? GetQualitySettingUIData()
    {
        QualitySettingUIData? data = Load();
        if (FPSListener.qsData == null)
            FPSListener.qsData = data;
        return data;
    }

    /// <summary>The tier for effects of the main player.</summary>
    public QualityXLevel GetEffectQualitySelf()
    {
        GpuAndRamConfigDataItem items = Budgets();
        return ByTier(
            items.effectQualitySelf_1,
            items.effectQualitySelf_2,
            items.effectQualitySelf_3,
            items.effectQualitySelf_4
        );
    }

    /// <summary>The tier for effects of others.</summary>
    public QualityXLevel GetEffectQualityAndSelfFight()
    {
        GpuAndRamConfigDataItem items = Budgets();
        return ByTier(
            items.effectQualityAndSelfFight_1,
            items.effectQualityAndSelfFight_2,
            items.effectQualityAndSelfFight_3,
            items.effectQualityAndSelfFight_4
        );
    }

    private static QualityXLevel ByTier(params ReadOnlySpan<QualityXLevel> values) =>
        (uint)Tiers.QualityNumber < values.Length ? values[Tiers.QualityNumber] : QualityXLevel.LOW;

    private GpuAndRamConfigDataItem Budgets()
    {
        QualitySettingUIData? data = GetQualitySettingUIData();
        return (data == null ? null : data.relatedItems) ?? new();
    }

    private QualitySettingUIData? Load()
    {
        if (projectorData == null)
            projectorData = VQ_ResourceManager.LoadAssetData<QualitySettingUIData>("QualitySettingUIData");
        return projectorData;
    }
}
