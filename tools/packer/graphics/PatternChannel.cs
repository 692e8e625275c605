namespace Packer;

/// <summary>One channel of a generated texture: clouds, frost crystals, or crystals on clouds.</summary>
[Serializable]
public sealed class PatternChannel
{
    /// <summary>The same seed always gives the same pattern.</summary>
    public int Seed;

    /// <summary>How many of the largest clouds lie side by side.</summary>
    public int Cells = 4;

    /// <summary>The number of cloud layers, each twice as fine as the one before.</summary>
    public int Octaves = 4;

    /// <summary>The value of the brightest cloud. The darkest is 0.</summary>
    public float Clouds = 1f;

    /// <summary>The number of branching frost crystals.</summary>
    public int Crystals;
}
