/// <summary>One body of a ragdoll and its joint to the parent.</summary>
/// <param name="density">The body's share of the mass, relative to the other bodies.</param>
/// <param name="radiusScale">The radius of a limb's capsule in lengths of the limb; null for trunk and head.</param>
internal sealed record BoneInfo(SceneNode anchor, BoneInfo? parent, float density, float? radiusScale = null)
{
    /// <summary>The twist axis in world space.</summary>
    public Vector3 axis { get; init; }

    /// <summary>The swing axis in world space.</summary>
    public Vector3 normalAxis { get; init; }

    /// <summary>In degrees.</summary>
    public (float minLimit, float maxLimit, float swingLimit) limits { get; init; }
}
