namespace FaceShaping;

/// <summary>The six kinds of face decal. Each number is also the suffix of the region's shader properties.</summary>
public static class FaceRegion
{
    public const int EyeShadow = 9;
    public const int Lip = 10;
    public const int EyeLine = 11;
    public const int Tattoo = 12;
    public const int EyeIris = 13;
    public const int EyeBrow = 14;
    public const int Count = 6;
    public const int Lower = 9;

    internal static IEnumerable<int> All => Enumerable.Range(Lower, Count);

    /// <summary>Maps each region to the id of its shader property, whose name is the prefix and the region.</summary>
    internal static Dictionary<int, int> PropertyIds(string prefix) =>
        All.ToDictionary(id => id, id => Shader.PropertyToId(prefix + id));
}
