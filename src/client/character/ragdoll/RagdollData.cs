/// <summary>
/// The names by which a <see cref="CustomRagdoll"/> finds its bones. A bone's name must begin with it.
/// </summary>
public struct RagdollData
{
    public string m_RootName;
    public string m_LeftHipsName;
    public string m_LeftKneeName;
    public string m_LeftFootName;
    public string m_RightHipsName;
    public string m_RightKneeName;
    public string m_RightFootName;
    public string m_LeftArmName;
    public string m_LeftElbowName;
    public string m_RightArmName;
    public string m_RightElbowName;
    public string m_MiddleSpineName;
    public string m_HeadName;

    public static RagdollData Default =>
        new()
        {
            m_RootName = "Bip01 Pelvis",
            m_LeftHipsName = "Bip01 L Thigh",
            m_LeftKneeName = "Bip01 L Calf",
            m_LeftFootName = "Bip01 L Foot",
            m_RightHipsName = "Bip01 R Thigh",
            m_RightKneeName = "Bip01 R Calf",
            m_RightFootName = "Bip01 R Foot",
            m_LeftArmName = "Bip01 L UpperArm",
            m_LeftElbowName = "Bip01 L Forearm",
            m_RightArmName = "Bip01 R UpperArm",
            m_RightElbowName = "Bip01 R Forearm",
            m_MiddleSpineName = "Bip01 Spine1",
            m_HeadName = "Bip01 Head",
        };

    public void ResetDefault() => this = Default;
}
