/*
 * Supplies the scenes that the physics tests start from, and two small helpers for random numbers
 * and vector comparison. Add makes an object, places it and gives it one component; Box, Body,
 * Ground and the ragdoll's bones are built on it. Hills and Ground go together: the same height
 * data becomes either a terrain or a mesh, so a test can expect equal results from both.
 */
using Stage;

namespace Stage.Tests;

/// <summary>Builds the colliders, bodies and ragdolls of the physics tests.</summary>
internal static class Props
{
    /// <summary>
    /// The object is placed before the component is added, so the component is created at its final
    /// position.
    /// </summary>
    public static T Add<T>(Vector3 position)
        where T : Component
    {
        SceneObject prop = new(typeof(T).Name);
        prop.Node.Position = position;
        return prop.AddComponent<T>();
    }

    public static BoxCollider Box(Vector3 position, Vector3 size, Vector3 angles = default)
    {
        BoxCollider box = Add<BoxCollider>(position);
        box.Size = size;
        box.Node.EulerAngles = angles;
        return box;
    }

    /// <summary>
    /// The collider is added first, so the body finds its shape when it is created. The body is
    /// returned; its collider sits on the same object.
    /// </summary>
    public static RigidBody Body<T>(Vector3 position)
        where T : Collider => Add<T>(position).Owner.AddComponent<RigidBody>();

    /// <summary>Rolling hills, 40 metres square with cells of one metre.</summary>
    public static TerrainData Hills(float height = 0.6f) =>
        new(
            new(40, 2, 40),
            40,
            [.. Enumerable.Range(0, 41 * 41).Select(i => height * MathF.Sin(i % 41 * 0.4f) * MathF.Cos(i / 41 * 0.3f))]
        );

    /// <summary>The ground from a corner, as a terrain or as a mesh of the same triangles.</summary>
    public static Collider Ground(TerrainData data, bool asMesh, Vector3 corner = default)
    {
        if (!asMesh)
        {
            TerrainCollider terrain = Add<TerrainCollider>(corner);
            terrain.Data = data;
            return terrain;
        }
        // Two triangles for each of the 40 * 40 cells: i / 2 % 40 is the column, i / 80 the row
        // and i % 2 the half. So i = 163 is the second triangle of column 1, row 2. Corners are
        // not shared, which lets the index list simply count up.
        Vector3[] vertices =
        [
            .. Enumerable
                .Range(0, 40 * 40 * 2)
                .Select(i => data.GetTriangle(i / 2 % 40, i / 80, i % 2))
                .SelectMany(t => new[] { t.A, t.B, t.C }),
        ];
        MeshCollider mesh = Add<MeshCollider>(corner);
        mesh.SharedMesh = new()
        {
            Vertices = vertices,
            Uv = Array.ConvertAll(vertices, v => new Vector4(v.X / 40, v.Z / 40, 0, 0)),
            Triangles = [.. Enumerable.Range(0, vertices.Length)],
        };
        return mesh;
    }

    /// <summary>
    /// Eleven bodies and ten joints of 20 kg in a T-pose that faces +z, with the limits that the client uses.
    /// </summary>
    public static RigidBody[] Ragdoll(Vector3 feet)
    {
        // Bone appends to this list, so the order is fixed: pelvis, chest, head, then thigh, calf,
        // arm and forearm for side -1 and again for side 1. Tests pick bodies by index.
        List<RigidBody> bodies = [];
        RigidBody pelvis = Bone("Pelvis", null, new(0, 1, 0), 2.5f);
        Trunk(pelvis, 0.2f);
        RigidBody chest = Bone("Chest", pelvis, new(0, 0.2f, 0), 2.5f);
        Trunk(chest, 0.3f);
        Join(chest, Vector3.Right, Vector3.Forward, -20, 20, 10);
        RigidBody head = Bone("Head", chest, new(0, 0.36f, 0), 1f);
        SphereCollider skull = head.Owner.AddComponent<SphereCollider>();
        (skull.Center, skull.Radius) = (new(0, 0.11f, 0), 0.11f);
        Join(head, Vector3.Right, Vector3.Forward, -40, 25, 25);
        // The sign mirrors the X offsets and reaches; the joint limits are the same on both sides.
        foreach (int side in new[] { -1, 1 })
        {
            RigidBody thigh = Limb("Thigh", pelvis, new(0.12f * side, 0, 0), new(0, -0.45f, 0), 0.1f, 1.5f);
            Join(thigh, Vector3.Right, Vector3.Forward, -20, 70, 30);
            RigidBody calf = Limb("Calf", thigh, new(0, -0.45f, 0), new(0, -0.5f, 0), 0.09f, 1.5f);
            Join(calf, Vector3.Right, Vector3.Forward, -80, 0, 0);
            RigidBody arm = Limb("Arm", chest, new(0.2f * side, 0.28f, 0), new(0.3f * side, 0, 0), 0.07f, 1f);
            Join(arm, Vector3.Up, Vector3.Forward, -70, 10, 50);
            RigidBody forearm = Limb("Forearm", arm, new(0.3f * side, 0, 0), new(0.35f * side, 0, 0), 0.06f, 1f);
            Join(forearm, Vector3.Forward, Vector3.Up, -90, 0, 0);
        }
        return [.. bodies];

        // Offsets run along the world's axes from the parent's position, and the parent is set
        // afterwards with the world position kept. The shares add up to 16, so share * 20 / 16
        // spreads 20 kg: the pelvis with 2.5 weighs 3.125.
        RigidBody Bone(string name, RigidBody? parent, Vector3 offset, float share)
        {
            RigidBody bone = Add<RigidBody>(offset + (parent != null ? parent.Position : feet));
            if (parent != null)
                bone.Node.SetParent(parent.Node, true);
            (bone.Name, bone.Mass) = (name, share * 20f / 16f);
            bodies.Add(bone);
            return bone;
        }

        // The bone's origin is the joint, and the capsule runs from there along reach, which must
        // lie along X or Y because the direction is chosen from X alone. A reach of (-0.3, 0, 0)
        // gives centre -0.15, height 0.3 and direction 0.
        RigidBody Limb(string name, RigidBody parent, Vector3 offset, Vector3 reach, float radius, float share)
        {
            RigidBody bone = Bone(name, parent, offset, share);
            CapsuleCollider limb = bone.Owner.AddComponent<CapsuleCollider>();
            (limb.Center, limb.Height, limb.Radius, limb.Direction) = (
                reach / 2,
                reach.Length,
                radius,
                reach.X != 0 ? 0 : 1
            );
            return bone;
        }

        // The box stands on the bone's origin, so a pelvis of height 0.2 ends where the chest
        // begins.
        static void Trunk(RigidBody bone, float height)
        {
            BoxCollider box = bone.Owner.AddComponent<BoxCollider>();
            (box.Center, box.Size) = (new(0, height / 2, 0), new(0.4f, height, 0.24f));
        }

        // Joins a bone to the body of its parent node, so the bone must have its parent already;
        // the pelvis has none and gets no joint. The second swing is locked at 0.
        static void Join(RigidBody bone, Vector3 twist, Vector3 swing, float low, float high, float swing1)
        {
            SwingTwistJoint joint = bone.Owner.AddComponent<SwingTwistJoint>();
            (joint.TwistAxis, joint.SwingAxis, joint.EnableProjection) = (twist, swing, true);
            (joint.LowTwistLimit, joint.HighTwistLimit, joint.Swing1Limit, joint.Swing2Limit) = (low, high, swing1, 0);
            joint.ConnectedBody = bone.Node.Parent!.GetComponent<RigidBody>();
        }
    }

    /// <summary>
    /// NextSingle stays below 1, so the range starts at min: a draw of 0.25 between -14 and 14
    /// gives -7.
    /// </summary>
    public static float Between(this Random random, float min, float max) => min + random.NextSingle() * (max - min);

    /// <summary>
    /// Compares the length of the difference, not each axis. A NaN in either vector makes the
    /// comparison false, so the assertion fails.
    /// </summary>
    public static void AssertNear(Vector3 expected, Vector3 actual, float tolerance = 0.002f) =>
        Assert.True(Vector3.Distance(expected, actual) <= tolerance, $"expected {expected}, got {actual}");
}
