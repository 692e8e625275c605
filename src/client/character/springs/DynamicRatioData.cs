namespace Ribbon;

/// <summary>The animation states in which spring bones swing less, and the share of the swing that is left.</summary>
public struct DynamicRatioData
{
    public float m_DynamicRatio;
    public List<string>? m_AnimationStateArray;

    public static DynamicRatioData Default =>
        new()
        {
            m_DynamicRatio = 0.4f,
            m_AnimationStateArray =
            [
                "Banyun_Run",
                "Mount_Upmove_H",
                "Mount_Upmove_L",
                "MountRun",
                "MountRun02",
                "Run",
                "FightRun",
                "Rush",
                "RushBrake",
                "Roll",
                "RollBack",
            ],
        };

    public readonly bool Empty() => m_AnimationStateArray is not { Count: > 0 };
}
