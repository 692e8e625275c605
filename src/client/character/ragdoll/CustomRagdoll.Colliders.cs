// Fits the colliders to the skeleton. Each is aligned with the axes of its bone.
public partial class CustomRagdoll
{
    private void BuildCapsules()
    {
        foreach (BoneInfo bone in m_Bones)
        {
            if (bone.radiusScale is not { } radiusScale)
                continue;
            var (axis, length) = MeasureLimb(bone);
            CapsuleCollider capsule = bone.anchor.Owner.AddComponent<CapsuleCollider>();
            capsule.Direction = axis;
            capsule.Center = AlongAxis(axis, length / 2f);
            capsule.Height = MathF.Abs(length);
            capsule.Radius = MathF.Abs(length * radiusScale);
        }
    }

    /// <summary>
    /// A limb reaches to the next body. The last one continues the line from its parent, as far as its descendants go.
    /// </summary>
    private (int Axis, float Length) MeasureLimb(BoneInfo bone)
    {
        SceneNode anchor = bone.anchor;
        if (m_Bones.FindAll(other => ReferenceEquals(other.parent, bone)) is [var child])
            return CalculateDirection(anchor.InverseTransformPoint(child.anchor.Position));
        Vector3 end = anchor.Position + (anchor.Position - bone.parent!.anchor.Position);
        var (axis, length) = CalculateDirection(anchor.InverseTransformPoint(end));
        if (anchor.GetComponentsInChildren<SceneNode>() is not { Length: > 1 } nodes)
            return (axis, length);
        Bounds reach = Enclose(anchor, nodes);
        return (axis, length > 0f ? reach.Max[axis] : reach.Min[axis]);
    }

    /// <summary>
    /// The box around hips and shoulders is cut at the middle spine, into one for the pelvis and one above.
    /// </summary>
    private static void AddBreastColliders(RagdollSkeleton bones)
    {
        AddBox(bones.Root, below: false);
        AddBox(bones.MiddleSpine, below: true);

        void AddBox(SceneNode bone, bool below)
        {
            Bounds bounds = Clip(GetBreastBounds(bones, bone), bone, bones.MiddleSpine, below);
            BoxCollider box = bone.Owner.AddComponent<BoxCollider>();
            (box.Center, box.Size) = (bounds.Center, bounds.Size);
        }
    }

    private static void AddHeadCollider(RagdollSkeleton bones)
    {
        SphereCollider sphere = bones.Head.Owner.AddComponent<SphereCollider>();
        sphere.Radius = Vector3.Distance(bones.LeftArm.Position, bones.RightArm.Position) / 4f;
        sphere.Center = -CalculateDirectionAxis(bones.Head.InverseTransformPoint(bones.Root.Position)) * sphere.Radius;
    }

    private static Bounds GetBreastBounds(RagdollSkeleton bones, SceneNode relativeTo)
    {
        Bounds bounds = Enclose(relativeTo, [bones.LeftHips, bones.RightHips, bones.LeftArm, bones.RightArm]);
        bounds.Extents[SmallestComponent(bounds.Extents)] = bounds.Extents[LargestComponent(bounds.Extents)] / 2f;
        return bounds;
    }

    /// <summary>Cuts off what lies below or above a node, along the longest side.</summary>
    private static Bounds Clip(Bounds bounds, SceneNode relativeTo, SceneNode clipTransform, bool below)
    {
        int axis = LargestComponent(bounds.Size);
        var (min, max) = (bounds.Min, bounds.Max);
        bool maxIsHigher = relativeTo.TransformPoint(max).Y > relativeTo.TransformPoint(min).Y;
        ref Vector3 corner = ref maxIsHigher == below ? ref min : ref max;
        corner[axis] = relativeTo.InverseTransformPoint(clipTransform.Position)[axis];
        return Bounds.MinMax(min, max);
    }

    /// <summary>The box in a node's space around that node and the others.</summary>
    private static Bounds Enclose(SceneNode relativeTo, SceneNode[] nodes)
    {
        Bounds bounds = default;
        foreach (SceneNode node in nodes)
            bounds.Encapsulate(relativeTo.InverseTransformPoint(node.Position));
        return bounds;
    }

    /// <summary>The axis along which a point lies farthest out, and its coordinate there.</summary>
    private static (int Axis, float Length) CalculateDirection(Vector3 point) =>
        (LargestComponent(point), point[LargestComponent(point)]);

    private static Vector3 CalculateDirectionAxis(Vector3 point)
    {
        var (axis, length) = CalculateDirection(point);
        return AlongAxis(axis, length > 0f ? 1f : -1f);
    }

    private static Vector3 AlongAxis(int axis, float length) => new() { [axis] = length };

    private static int LargestComponent(Vector3 point)
    {
        int axis = MathF.Abs(point.Y) > MathF.Abs(point.X) ? 1 : 0;
        return MathF.Abs(point.Z) > MathF.Abs(point[axis]) ? 2 : axis;
    }

    private static int SmallestComponent(Vector3 point)
    {
        int axis = MathF.Abs(point.Y) < MathF.Abs(point.X) ? 1 : 0;
        return MathF.Abs(point.Z) < MathF.Abs(point[axis]) ? 2 : axis;
    }
}
