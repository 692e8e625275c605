namespace QualityX;

/// <summary>Holds the current quality tier.</summary>
public partial class QualitySettingX
{
    [PerHost]
    private static QualitySettingX? instance;

    private QualityXLevel m_Quality = QualityXLevel.SUPER;

    public static QualitySettingX Instance => instance ??= new();

    public QualityXLevel Quality => m_Quality;

    /// <summary>True on the two best tiers, which can afford the expensive screen effects.</summary>
    public bool IsHighOrBetter => m_Quality is QualityXLevel.SUPER or QualityXLevel.HIGH;

    /// <summary>Stores the tier and applies nothing.</summary>
    public void SetQuality(QualityXLevel quality) => m_Quality = quality;
}
