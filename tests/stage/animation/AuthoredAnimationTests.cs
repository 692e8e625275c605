/*
 * Checks a packed walking figure and small written assets, from their JSON form to the posed
 * skeleton and the baked mesh. The packed folder is shared by the tests, while NewHero gives each
 * caller its own copy of the figure to change. Baked puts a copy at a chosen moment of its walk
 * and returns the skinned vertices, which the tests compare with measures of the body. Others pack
 * short texts into the test's own folder, to check the joining of poses and the reported mistakes,
 * or damage the bytes of a clip and read them back.
 */
using System.Reflection;
using Stage.Assets;
using Stage.Content;

namespace Stage.Tests;

/// <summary>Meshes on skeletons and clips of key poses, from their written form to the posed mesh.</summary>
public sealed class AuthoredAnimationTests() : HostTest(People.Value)
{
    /// <summary>
    /// The folder is packed when Value is first read, and later reads get the same result.
    /// </summary>
    [PerProcess]
    internal static readonly Lazy<string> People = new(() => PackedContent.Of("tests/stage/animation/people"));

    internal static Animator NewHero() => StageObject.Instantiate(PackagedResources.Load<Animator>("people/Hero")!);

    /// <summary>
    /// The time is a share of the clip. Play only chooses the moment, and the update by zero poses
    /// the bones without moving on, so it has to come before the mesh is baked.
    /// </summary>
    private static Mesh Baked(Animator hero, float time)
    {
        hero.Play("Walk", 0, time);
        hero.Update(0);
        Mesh baked = new();
        hero.GetComponentInChildren<SkinnedRenderer>()!.BakeMesh(baked);
        return baked;
    }

    [Fact]
    public void A_mirrored_pose_of_a_mirrored_mesh_is_its_mirror_image()
    {
        // The two moments are half a walk apart, where the left and right leg have changed roles.
        Vector3[] left = Baked(NewHero(), 0.1f).Vertices;
        Vector3[] right = Baked(NewHero(), 0.6f).Vertices;

        Assert.InRange(left.Max(vertex => vertex.Z), 0.35f, 0.6f); // A foot is in front.
        Assert.InRange(left.Max(vertex => vertex.X), 0.2f, 0.4f); // The arms hang.
        // Mirrored vertices need not have the same index, so each sample is searched for in the
        // whole other mesh. Taking one vertex in 40 keeps that search short.
        foreach (Vector3 vertex in left.Where((_, i) => i % 40 == 0))
            Assert.Contains(right, other => (other with { X = -other.X } - vertex).Length < 0.002f);
    }

    [Fact]
    public void Limbs_face_outwards_on_both_sides_and_share_their_weight_only_around_joints()
    {
        Mesh mesh = PackagedResources.Load<Mesh>("people/Body")!;
        foreach (int[] face in mesh.Triangles.Chunk(3))
        {
            Vector3[] corners = Array.ConvertAll(face, index => mesh.Vertices[index]);
            // The order of a triangle's corners has to agree with the stored normal. The small
            // negative limit lets a triangle without area pass, whose cross product is zero.
            Vector3 normal = Vector3.Cross(corners[1] - corners[0], corners[2] - corners[0]);
            Assert.True(Vector3.Dot(normal, mesh.Normals[face[0]]) > -1e-9f);
        }
        int calf = Array.IndexOf(mesh.BoneNames, "Bip01 R Calf");
        foreach (var (vertex, weights, normal) in mesh.Vertices.Zip(mesh.BoneWeights, mesh.Normals))
        {
            // Positive x is the right side, and these heights cut out the part of the leg around
            // the knee.
            if (vertex is not { X: > 0f, Y: > 0.2f and < 0.8f })
                continue;
            float weight =
                weights.Bone0 == calf ? weights.Weight0
                : weights.Bone1 == calf ? weights.Weight1
                : 0f;
            // Above 0.56 the calf has no share and below 0.42 it has the full weight. Between
            // them, at 0.5 for instance, it must share the vertex with another bone.
            var (least, most) = vertex.Y switch
            {
                > 0.56f => (0f, 0f),
                < 0.42f => (1f, 1f),
                _ => (0.01f, 0.99f),
            };
            Assert.InRange(weight, least, most);
            // The point subtracted is the leg's axis at the vertex's own height, so only the
            // horizontal direction counts.
            Assert.True(Vector3.Dot(normal, vertex - new Vector3(0.09f, vertex.Y, 0)) > 0f);
        }
    }

    [Fact]
    public void A_curve_drives_a_blend_shape_that_moves_only_the_named_shapes()
    {
        Animator hero = NewHero();
        // The mesh is not needed here: the call is made for the pose, whose curve sets the blend
        // shape's weight to 100.
        Baked(hero, 0.7f);
        SkinnedRenderer body = hero.GetComponentInChildren<SkinnedRenderer>()!;
        Mesh mesh = body.SharedMesh!;
        var moved = mesh.Vertices.Where((_, i) => mesh.BlendShapes[0].Vertices[i] != Vector3.Zero).ToList();

        Assert.Equal(100, body.GetBlendShapeWeight(0), 0.01f);
        Assert.Equal(-0.036f, mesh.BlendShapes[0].Vertices.Min(delta => delta.Y), 1e-4f);
        Assert.All(moved, vertex => Assert.InRange(MathF.Abs(vertex.X), 0.025f, 0.06f));
        // Half of the moved vertices lie on each side, so the shape works on the left and the
        // right alike.
        Assert.Equal(moved.Count / 2, moved.Count(vertex => vertex.X < 0f));
    }

    [Fact]
    public void The_bounds_follow_the_bones_and_hold_the_posed_mesh()
    {
        Animator hero = NewHero();
        // The pelvis gets a new parent between itself and the hero. Moving that parent carries the
        // bones away while the hero stays where it is.
        hero.GetBone("Bip01 Pelvis")!.SetParent(new SceneObject("Carrier").Node);
        SceneNode carrier = SceneObject.Find("Carrier")!.Node;
        carrier.SetParent(hero.Node);
        // The bounds are read once before the move, so a value kept from here would be found out
        // below.
        Assert.True(hero.GetComponentInChildren<SkinnedRenderer>()!.Bounds.Contains(Vector3.Up));
        carrier.Position = new(50, 0, 0);
        Bounds posed = Baked(hero, 0.3f).Bounds;
        Bounds bounds = hero.GetComponentInChildren<SkinnedRenderer>()!.Bounds;

        // The margin only absorbs rounding. The check on the sizes then keeps the bounds from
        // passing by being far too large.
        bounds.Extents += Vector3.One * 1e-4f;
        Assert.True(bounds.Contains(posed.Min) && bounds.Contains(posed.Max));
        Assert.InRange((bounds.Size - posed.Size).Length, 0f, 0.3f);
    }

    [Fact]
    public void A_foot_reaches_its_goal_with_the_knee_in_front_and_the_head_turns_by_its_weight()
    {
        Animator hero = NewHero();
        Vector3 goal = new(-0.15f, 0.35f, 0.1f);
        hero.SetIKPosition(IkGoal.LeftFoot, goal);
        hero.SetIKPositionWeight(IkGoal.LeftFoot, 1);
        // The target is so far along x that the full turn is almost 90 degrees wherever the head
        // is exactly. Half the weight gives about 45.
        hero.SetLookAtPosition(new(1000, 1.5f, 0));
        hero.SetLookAtWeight(0.5f);
        Frames(13);

        Assert.InRange((hero.GetBone("Bip01 L Foot")!.Position - goal).Length, 0f, 0.001f);
        // The calf bone starts at the knee, which has to be further forward than the foot's goal
        // at 0.1.
        Assert.True(hero.GetBone("Bip01 L Calf")!.Position.Z > 0.25f);
        Assert.InRange(hero.GetBone("Bip01 Head")!.EulerAngles.Y, 40f, 50f);
    }

    [Fact]
    public void Two_stepped_runs_give_the_same_poses()
    {
        // The matrices are compared without a tolerance. The second run starts 46 frames later and
        // with the first hero still in the scene, so neither may have an influence on the poses.
        Assert.Equal(Run(), Run());

        Matrix4x4[] Run()
        {
            Animator hero = NewHero();
            hero.ApplyRootMotion = true;
            Frames(37);
            hero.CrossFade("Walk", 0.4f);
            Frames(9);
            Assert.Equal(1.3f * 0.92f, hero.Node.Position.Z, 0.001f);
            return [.. hero.GetComponentsInChildren<SceneNode>().Select(node => node.LocalToWorld)];
        }
    }

    /// <summary>
    /// As rotations, 0 and 360 degrees are the same and the wheel would stand still. Joined as
    /// angles they make a full turn in 2 seconds. At 0.5 seconds a quarter of the time has passed,
    /// and smooth easing gives 3 * 0.25² - 2 * 0.25³ = 0.15625 of the turn, which is 56.25 degrees.
    /// </summary>
    [Theory]
    [InlineData("Smooth", "Once", 0.5f, 56.25f)]
    [InlineData("Smooth", "Loop", 0.5f, 90f)] // A full turn in a loop is even.
    [InlineData("Linear", "Once", 1.51f, 271.8f)]
    [InlineData("Step", "Once", 1.999f, 0f)]
    public void Poses_are_joined_as_angles(string ease, string wrap, float time, float degrees)
    {
        string text = $$"""
            { "class": "AnimationClip", "Ease": "{{ease}}", "Wrap": "{{wrap}}",
              "Poses": [{ "Turn": { "": [0, 0, 0] } }, { "Time": 2, "Turn": { "": [0, 360, 0] } }] }
            """;
        Assert.Empty(ContentTests.PackInto(Folder, ("Spin.asset.json", text)));
        using ContentStore store = new(Folder + "/out");
        // The clip turns the bone with the empty name, which is the sampled object itself, so the
        // wheel needs neither children nor an animator.
        SceneObject wheel = new("Wheel");
        ((AnimationClip)store.Load("Spin", typeof(AnimationClip))!).SampleAnimation(wheel, time);
        Assert.Equal(degrees, wheel.Node.EulerAngles.Y, 0.05f);
    }

    [Theory]
    [InlineData(
        "AnimationClip",
        """ "Skeleton": "Bones", "Poses": [{ "Turn": { "Tail": [1] } }]""",
        "no bone \"Tail\""
    )]
    [InlineData("AnimationClip", """ "Base": "Bad" """, "its own \"Base\"")]
    [InlineData("AnimationClip", """ "Poses": [{ "Time": 1, "MirrorOf": 2 }]""", "earlier pose")]
    [InlineData("AnimationClip", """ "Length": 1, "Events": [[2, "Late"]]""", "after its end")]
    [InlineData("AnimationClip", """ "Curves": { "Light.Shine": { "Keys": [[0, 1]] } }""", "no number \"Shine\"")]
    [InlineData(
        "AnimatorController",
        """ "Layers": [{ "States": [{ "Name": "A" }], "Transitions": [{ "To": "B" }] }]""",
        "no state \"B\""
    )]
    [InlineData(
        "AnimatorController",
        """ "Layers": [{ "States": [{ "Name": "A" }], "Transitions": [{ "To": "A", "When": ["Go"] }] }]""",
        "not a parameter"
    )]
    [InlineData(
        "Mesh",
        """ "Skeleton": "Bones", "Shapes": [{ "Shape": "Limb", "Along": ["Hip", "Hip"], "Widths": [1, 1] }]""",
        "in one place"
    )]
    [InlineData(
        "Mesh",
        """ "Shapes": [{ "Shape": "Cone", "Name": "a" }], "BlendShapes": { "B": { "a": { "Sides": 5 } } }""",
        "number of faces"
    )]
    public void Mistakes_are_reported_with_their_line(string type, string fields, string message)
    {
        var error = Assert.Single(
            ContentTests.PackInto(
                Folder,
                ("Bones.template.json", """{ "children": [{ "name": "Hip" }] }"""),
                ("Bad.asset.json", $"{{ \"class\": \"{type}\",\n{fields} }}")
            )
        );
        Assert.Contains(message, error.Message);
        Assert.Equal(("Bad.asset.json", 2), (error.File, error.Line));
    }

    [Fact]
    public void A_damaged_clip_is_refused_or_plays_without_an_exception()
    {
        // Packs have checksums, so the damage is done behind them.
        Type file = typeof(AnimationClip).Assembly.GetType("Stage.Animation.ClipFile")!;
        // A delegate lets exceptions through as they are. An Invoke by reflection would wrap them,
        // and the catch below would miss them.
        var write = file.GetMethod("Write")!.CreateDelegate<Func<AnimationClip, byte[]>>();
        var read = file.GetMethod("Read", BindingFlags.Public | BindingFlags.Static)!
            .CreateDelegate<Func<byte[], AnimationClip>>();
        byte[] whole = write(PackagedResources.Load<AnimationClip>("people/Walk")!);
        SceneObject hero = NewHero().Owner;
        int refused = 0;
        long before = GC.GetAllocatedBytesForCurrentThread();
        foreach (byte[] damaged in Damage.Variants(whole, 1500))
            try
            {
                read(damaged).SampleAnimation(hero, 0.4f);
            }
            catch (InvalidDataException)
            {
                refused++;
            }
        // Every third variant is cut short, which makes 500 that have to be refused. At least one
        // of the others must be read and played.
        Assert.InRange(refused, 500, 1499);
        // The limit is 300 MiB for 1500 variants, about 200 KB for each, copies included. A reader
        // that reserved memory for a huge length before checking it would exceed this.
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 300 << 20);
    }
}
