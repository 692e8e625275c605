namespace Stage.Animation;

/// <summary>Bends limbs of two bones so that their ends reach goals, and turns the head towards a point.</summary>
internal sealed class InverseKinematics
{
    private const int Limbs = 4;

    private readonly Goal[] goals = [new(), new(), new(), new(), new()];

    internal sealed class Goal
    {
        public Vector3 Position;
        public float PositionWeight;
        public Quaternion Rotation = Quaternion.Identity;
        public float RotationWeight;
        public SceneNode? Bone;
        public Rig? BoundTo;
    }

    public Goal this[IkGoal goal] =>
        (uint)goal < Limbs ? goals[(int)goal] : throw new ArgumentOutOfRangeException(nameof(goal));
    public Goal Look => goals[Limbs];

    public void Solve(Rig rig, string[] bones)
    {
        for (int i = 0; i < goals.Length && i < bones.Length; i++)
        {
            Goal goal = goals[i];
            bool isFinite = ClipTrack.IsFinite(
                goal.Position.ToFloat4() * goal.Position.SqrLength + goal.Rotation.ToFloat4()
            );
            if (goal.PositionWeight + goal.RotationWeight == 0f || !isFinite)
                continue;
            if (goal.BoundTo != rig)
                Bind(goal, rig, bones[i], i < Limbs ? 3 : 1);
            if (goal.Bone == null)
                continue;
            if (i == Limbs)
                TurnHead(goal.Bone, goal);
            else
                // Knees bend forwards and elbows backwards.
                Reach(goal.Bone, goal, rig.Root.Forward * (i < (int)IkGoal.LeftHand ? 1f : -1f));
        }
    }

    /// <summary>
    /// The bones are reset in every update, even if no clip animates them, so partial weights do not add up.
    /// </summary>
    private static void Bind(Goal goal, Rig rig, string name, int chainLength)
    {
        goal.BoundTo = rig;
        goal.Bone = string.IsNullOrEmpty(name) ? null : rig.Root.FindBelow(name);
        for (SceneNode? bone = goal.Bone; bone != null && chainLength-- > 0; bone = bone.Parent)
            rig.HoldRotation(bone);
    }

    private static void TurnHead(SceneNode head, Goal goal)
    {
        Quaternion turn = Quaternion.FromToRotation(head.Forward, goal.Position - head.Position);
        head.Rotation = Quaternion.Slerp(Quaternion.Identity, turn, goal.PositionWeight) * head.Rotation;
    }

    private static void Reach(SceneNode end, Goal goal, Vector3 defaultBend)
    {
        SceneNode? middle = end.Parent;
        if (middle == null || middle.Parent == null)
            return;
        SceneNode upper = middle.Parent;
        Quaternion endRotation = Quaternion.Slerp(end.Rotation, goal.Rotation, goal.RotationWeight);
        Vector3 start = upper.Position;
        Vector3 toMiddle = middle.Position - start;
        Vector3 toEnd = end.Position - start;
        Vector3 toGoal = Vector3.Lerp(toEnd, goal.Position - start, goal.PositionWeight);
        float upperLength = toMiddle.Length;
        float lowerLength = (toEnd - toMiddle).Length;
        float distance = MathF.Max(1e-5f, MathF.Min(toGoal.Length, upperLength + lowerLength));

        // The joint stays on the side to which the animation bends it; the law of cosines gives its position.
        Vector3 direction = toGoal.Normalized;
        Vector3 bend = Vector3.ProjectOnPlane(toMiddle, toEnd.Normalized);
        if (bend.Length < upperLength * 0.001f)
            bend = Vector3.ProjectOnPlane(defaultBend, toEnd.Normalized);
        bend = Quaternion.FromToRotation(toEnd, direction) * bend.Normalized;
        float along = (distance * distance + upperLength * upperLength - lowerLength * lowerLength) / (2f * distance);
        float aside = MathF.Sqrt(MathF.Max(0f, upperLength * upperLength - along * along));
        upper.Rotation = Quaternion.FromToRotation(toMiddle, direction * along + bend * aside) * upper.Rotation;
        Vector3 joint = middle.Position;
        middle.Rotation = Quaternion.FromToRotation(end.Position - joint, start + toGoal - joint) * middle.Rotation;
        end.Rotation = endRotation;
    }
}
