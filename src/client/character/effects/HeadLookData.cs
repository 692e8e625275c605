/// <summary>An animation state in which the head may turn, and how far it may, in degrees.</summary>
[Serializable]
public struct HeadLookData(string idleStateName, float right, float left, float down, float up)
{
    public string m_IdleStateName = idleStateName;

    /// <summary>The limit of negative horizontal angles, which turn the head to the character's own left.</summary>
    public float m_MaxRightBlendingAngleH = right;

    /// <summary>The limit of positive horizontal angles, which turn the head to the character's own right.</summary>
    public float m_MaxLeftBlendingAngleH = left;
    public float m_MaxDownBlendingAngleV = down;
    public float m_MaxUpBlendingAngleV = up;

    internal readonly bool Allows(float horizontal, float vertical) =>
        horizontal <= m_MaxLeftBlendingAngleH
        && horizontal >= -m_MaxRightBlendingAngleH
        && vertical <= m_MaxDownBlendingAngleV
        && vertical >= -m_MaxUpBlendingAngleV;
}
