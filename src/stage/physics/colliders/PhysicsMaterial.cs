using Stage.Collisions;

namespace Stage;

/// <summary>How a collider's surface grips and bounces.</summary>
public sealed class PhysicsMaterial : DataAsset
{
    /// <summary>0 slides like ice; 1 holds on a slope of 45 degrees.</summary>
    public float Friction
    {
        get;
        set => field = PhysicsMaths.Clamped(value, max: 100f);
    } = DefaultFriction;

    /// <summary>The share of its speed with which a body rebounds, from 0 to 1.</summary>
    public float Bounciness
    {
        get;
        set => field = PhysicsMaths.Clamped(value, max: 1f);
    }

    public MaterialCombine FrictionCombine { get; set; }
    public MaterialCombine BounceCombine { get; set; }

    private const float DefaultFriction = 0.6f;

    /// <summary>The friction and bounciness of a contact between two surfaces. Null stands for the defaults.</summary>
    internal static (float Friction, float Bounciness) Combine(PhysicsMaterial? a, PhysicsMaterial? b) =>
        (Combine(FrictionOf(a), FrictionOf(b)), Combine(BouncinessOf(a), BouncinessOf(b)));

    private static (float, MaterialCombine) FrictionOf(PhysicsMaterial? material) =>
        material != null ? (material.Friction, material.FrictionCombine) : (DefaultFriction, default);

    private static (float, MaterialCombine) BouncinessOf(PhysicsMaterial? material) =>
        material != null ? (material.Bounciness, material.BounceCombine) : default;

    private static float Combine((float Value, MaterialCombine Rule) a, (float Value, MaterialCombine Rule) b) =>
        (a.Rule > b.Rule ? a.Rule : b.Rule) switch
        {
            MaterialCombine.Minimum => MathF.Min(a.Value, b.Value),
            MaterialCombine.Multiply => a.Value * b.Value,
            MaterialCombine.Maximum => MathF.Max(a.Value, b.Value),
            _ => (a.Value + b.Value) * 0.5f,
        };
}

/// <summary>
/// How the values of two touching materials are combined. If their rules differ, the later one here wins.
/// </summary>
public enum MaterialCombine
{
    Average,
    Minimum,
    Multiply,
    Maximum,
}
