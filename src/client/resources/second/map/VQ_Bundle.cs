namespace VQ.Resource;

/// <summary>What the bundle map says about one archive.</summary>
public class VQ_Bundle(string name, int size)
{
    public string m_Name => name;
    public int m_Size => size;

    /// <summary>The archive is never released.</summary>
    public bool m_BundlePersistent { get; set; }

    /// <summary>The archive's file may be closed early while its loaded assets stay.</summary>
    public bool m_CanReleased { get; set; }

    public HashSet<string> Files { get; } = [];
    public HashSet<string> DependsOn { get; } = [];

    public void AddFile(string assetName) => Files.Add(assetName);
}
