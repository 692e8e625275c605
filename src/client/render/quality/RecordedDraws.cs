using QualityX;
using Stage.Graphics;

/// <summary>
/// Has the driver prepare what the game draws at a quality tier. The file "Draws/TIER.txt" lists it, which a recorded
/// session has written.
/// </summary>
internal static partial class RecordedDraws
{
    private const string Folder = "Draws";
    private const string LastTier = "LastQualityTier";

    [PerHost]
    private static QualityXLevel wanted;

    private static GraphicsWorld Graphics => StageHost.Current.Graphics;

    /// <summary>
    /// Prepares the tier that the game is likely to set: that of the last session, or in a first one what suits the
    /// driver.
    /// </summary>
    public static void PrepareLikely() =>
        Load(
            (QualityXLevel)
                StoredSettings.GetInt(LastTier, (int)(Graphics.IsSoftware ? QualityXLevel.MID : QualityXLevel.HIGH))
        );

    public static void Prepare(QualityXLevel tier)
    {
        if (!Graphics.PreparesDraws)
            return;
        StoredSettings.SetInt(LastTier, (int)tier);
        Load(tier);
    }

    private static void Load(QualityXLevel tier)
    {
        wanted = tier;
        if (Graphics.PreparesDraws)
            VQ_BinaryConfig.GetInstance().LoadText(Folder, tier + ".txt", list => Use(tier, list), _ => Use(tier, ""));
    }

    /// <summary>Of two tiers that are set one after the other, the second may be loaded first.</summary>
    private static void Use(QualityXLevel tier, string list)
    {
        if (tier == wanted)
            Graphics.PrepareDraws(tier.ToString(), list);
    }
}
