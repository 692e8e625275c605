/// <summary>
/// How archives are unpacked, as an asset. The program takes these settings from its configuration file instead.
/// </summary>
public class ZipSettings : AssetObject
{
    public int commonThreadCount = 8;

    /// <summary>Threads per processor when existing files are kept.</summary>
    public float LowConsumeThreadRate = 0.5f;
    public int OverwriteVersion;

    [NotAuthored]
    public int lowConsumeThreadCount = 1;

    public override void OnSave() { }

    public override void OnLoad() =>
        lowConsumeThreadCount = Math.Max(1, (int)MathF.Round(LowConsumeThreadRate * SystemInfo.ProcessorCount));

    public override void OnRelease() { }
}
