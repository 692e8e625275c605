using Stage.Animation;

namespace Stage;

// Inverse kinematics, applied after the pose is written. Goals are in world space and stay until they are changed.
public sealed partial class Animator
{
    private InverseKinematics? ik;

    /// <summary>The bones at the ends of the limbs in the order of <see cref="IkGoal"/>, and then the head.</summary>
    public string[] IkBones
    {
        get;
        set => field = value ?? [];
    } = ["Bip01 L Foot", "Bip01 R Foot", "Bip01 L Hand", "Bip01 R Hand", "Bip01 Head"];

    private InverseKinematics Ik => ik ??= new();

    /// <summary>Returns the shallowest descendant of that name, or null.</summary>
    public SceneNode? GetBone(string name) => Node.FindBelow(name);

    public Vector3 GetIKPosition(IkGoal goal) => Ik[goal].Position;

    public void SetIKPosition(IkGoal goal, Vector3 position) => Ik[goal].Position = position;

    public float GetIKPositionWeight(IkGoal goal) => Ik[goal].PositionWeight;

    public void SetIKPositionWeight(IkGoal goal, float weight) => Ik[goal].PositionWeight = Sanitize.Weight(weight);

    public Quaternion GetIKRotation(IkGoal goal) => Ik[goal].Rotation;

    public void SetIKRotation(IkGoal goal, Quaternion rotation) => Ik[goal].Rotation = rotation.Normalized;

    public float GetIKRotationWeight(IkGoal goal) => Ik[goal].RotationWeight;

    public void SetIKRotationWeight(IkGoal goal, float weight) => Ik[goal].RotationWeight = Sanitize.Weight(weight);

    /// <summary>Sets the point towards which the head's z axis turns.</summary>
    public void SetLookAtPosition(Vector3 position) => Ik.Look.Position = position;

    public void SetLookAtWeight(float weight) => Ik.Look.PositionWeight = Sanitize.Weight(weight);
}
