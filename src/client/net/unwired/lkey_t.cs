namespace RandData;

/// <summary>A key of the packet scrambler.</summary>
/// <param name="a">The odd factor that encoding multiplies each word by.</param>
/// <param name="b">The inverse of <paramref name="a"/> modulo 2³².</param>
/// <param name="c">What encoding adds to each word.</param>
/// <param name="k">The eight bytes that the data is XORed with.</param>
public readonly record struct lkey_t(uint a, uint b, uint c, byte[] k);
