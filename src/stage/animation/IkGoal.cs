namespace Stage;

/// <summary>A limb that inverse kinematics can move.</summary>
public enum IkGoal
{
    LeftFoot,
    RightFoot,
    LeftHand,
    RightHand,
}
