/// <summary>The thirteen bones of a biped that a ragdoll needs.</summary>
internal sealed class RagdollSkeleton
{
    private readonly SceneNode?[] bones;

    /// <summary>Of several nodes below the owner whose names begin with a wanted name, the last is taken.</summary>
    public RagdollSkeleton(SceneObject owner, RagdollData data)
    {
        SceneNode[] nodes = owner.GetComponentsInChildren<SceneNode>(true);
        bones =
        [
            Root = Find(data.m_RootName),
            LeftHips = Find(data.m_LeftHipsName),
            LeftKnee = Find(data.m_LeftKneeName),
            Find(data.m_LeftFootName),
            RightHips = Find(data.m_RightHipsName),
            RightKnee = Find(data.m_RightKneeName),
            Find(data.m_RightFootName),
            LeftArm = Find(data.m_LeftArmName),
            LeftElbow = Find(data.m_LeftElbowName),
            RightArm = Find(data.m_RightArmName),
            RightElbow = Find(data.m_RightElbowName),
            MiddleSpine = Find(data.m_MiddleSpineName),
            Head = Find(data.m_HeadName),
        ];

        SceneNode Find(string? name) =>
            Array.FindLast(nodes, node => name is not null && node.Name.StartsWith(name, StringComparison.Ordinal))!;
    }

    /// <summary>Unless this is true, any of the bones may be null.</summary>
    public bool IsComplete => Array.TrueForAll(bones, bone => bone != null);

    public SceneNode Root { get; }
    public SceneNode LeftHips { get; }
    public SceneNode LeftKnee { get; }
    public SceneNode RightHips { get; }
    public SceneNode RightKnee { get; }
    public SceneNode LeftArm { get; }
    public SceneNode LeftElbow { get; }
    public SceneNode RightArm { get; }
    public SceneNode RightElbow { get; }
    public SceneNode MiddleSpine { get; }
    public SceneNode Head { get; }
}
