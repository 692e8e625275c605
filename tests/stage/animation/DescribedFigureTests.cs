/*
 * Packs a few short descriptions on one skeleton and checks the meshes and poses that come out of
 * them. Stout includes Skirt, and Crouch starts from the pose of Guard, so a change to one of the
 * inner descriptions also changes what is expected of the outer one. The first tests load the
 * shared pack, while the last one packs a single faulty file in its own folder and reads the
 * error.
 */
using Packer;

namespace Stage.Tests;

/// <summary>What keeps the descriptions of figures short: includes, styles, sculpting, and limbs that reach.</summary>
public sealed class DescribedFigureTests() : HostTest(Content.Value)
{
    /// <summary>
    /// These are the opening fields without braces, so that they fit both into the texts below and
    /// into attribute arguments, which must be constants.
    /// </summary>
    private const string MeshOnBones = """ "class": "Mesh", "Skeleton": "Bones" """;
    private const string ClipOnBones = """ "class": "AnimationClip", "Skeleton": "Bones" """;

    /// <summary>
    /// The skirt hangs from 0.1 above the pelvis to 0.4 below it, at heights of 1.06 and 0.56, and
    /// its width of 0.4 reaches 0.2 to either side. The tests find its corners by these numbers.
    /// </summary>
    [PerProcess]
    private static readonly Lazy<string> Content = new(() =>
        PackedContent.OfTexts(
            (
                "Bones.template.json",
                File.ReadAllText(Repository.File("tests/stage/animation/people/Bones.template.json"))
            ),
            (
                "Skirt.asset.json",
                $$"""
                { {{MeshOnBones}}, "Styles": { "cloth": { "Color": "red", "Sides": 4 } }, "Shapes": [
                  { "Style": "cloth", "Shape": "Limb", "Bone": "Pelvis", "Offsets": [[0, 0.1, 0], [0, -0.4, 0]], "Rings": 1,
                    "Widths": [0.4, 0.4], "Roundness": 0, "Drape": ["L Thigh", "R Thigh"] } ] }
                """
            ),
            (
                "Stout.asset.json",
                $$"""
                { {{MeshOnBones}}, "Styles": { "cloth": { "Color": "blue" } }, "Shapes": [{ "Include": "Skirt" }],
                  "Sculpt": [{ "At": [0.2, 1.06, 0], "Radius": 0.1, "Move": [0.05, 0, 0], "Mirror": true }] }
                """
            ),
            (
                "Guard.asset.json",
                $$"""
                { {{ClipOnBones}}, "Poses": [{ "Move": { "Pelvis": [0, -0.05, 0] },
                  "Reach": { "L Foot": [-0.1, 0.07, 0.1], "R Hand": [0.3, 1.1, 0.2] }, "Turn": { "R Hand": [-40, 10, 0] } }] }
                """
            ),
            (
                "Crouch.asset.json",
                $$"""
                { {{ClipOnBones}}, "Lag": { "Head": 0.5 }, "Poses": [{ "Like": "Guard", "Turn": { "Head": [0, 0, 0] } },
                  { "Time": 1, "Move": { "Pelvis": [0.1, -0.3, 0] }, "Turn": { "Pelvis": [10, 20, 0], "Head": [0, 40, 0] } }] }
                """
            )
        )
    );

    [Fact]
    public void An_included_shape_keeps_the_fields_that_the_outer_style_leaves_alone_and_is_sculpted_on_both_sides()
    {
        var (plain, stout) = (PackagedResources.Load<Mesh>("Skirt")!, PackagedResources.Load<Mesh>("Stout")!);

        // The outer style sets a colour but no number of sides. An equal number of triangles shows
        // that the 4 sides of the inner style have remained.
        Assert.Equal(plain.Triangles.Length, stout.Triangles.Length);
        Assert.All(stout.Colors, color => Assert.Equal((0, 255), (color.R, color.B)));
        // The sculpting moves the upper corner from 0.2 to 0.25, and its mirror image does the
        // same at -0.25. The hem is 0.5 below, outside the radius of 0.1, and stays at 0.2.
        Assert.Equal(-0.25f, stout.Vertices.Min(vertex => vertex.X), 0.001f);
        Assert.Equal(0.25f, stout.Vertices.Max(vertex => vertex.X), 0.001f);
        Assert.Equal(0.2f, stout.Vertices.Where(vertex => vertex.Y < 0.8f).Max(vertex => vertex.X), 0.001f);
    }

    /// <summary>
    /// Negative x is the left side. The waist follows neither leg, a corner of the hem follows its
    /// own leg by 0.9, and the one in the middle gives each leg half of that.
    /// </summary>
    [Theory]
    [InlineData(-0.2f, 1.06f, 0f, 0f)]
    [InlineData(-0.2f, 0.56f, 0f, 0.9f)]
    [InlineData(0f, 0.56f, 0.2f, 0.45f)]
    [InlineData(0.2f, 0.56f, 0f, 0f)]
    public void The_hem_of_a_skirt_follows_the_nearer_leg(float x, float y, float z, float leftWeight)
    {
        Mesh skirt = PackagedResources.Load<Mesh>("Skirt")!;
        int left = Array.IndexOf(skirt.BoneNames, "Bip01 L Thigh");
        BoneWeight at = skirt.BoneWeights[
            Array.FindIndex(skirt.Vertices, v => (v - new Vector3(x, y, z)).Length < 0.01f)
        ];
        (int Bone, float Weight)[] all = [(at.Bone0, at.Weight0), (at.Bone1, at.Weight1), (at.Bone2, at.Weight2)];

        // The weight is summed over the slots because the bone's place among them isn't fixed.
        Assert.Equal(leftWeight, all.Where(entry => entry.Bone == left).Sum(entry => entry.Weight), 0.01f);
    }

    /// <summary>
    /// The head lags by 0.5. At 0.45 it has not begun to turn, and at 1 it is where it would be at
    /// 0.5 without the lag, halfway to 40 degrees.
    /// </summary>
    [Theory]
    [InlineData(0f, 0f)]
    [InlineData(0.45f, 0f)]
    [InlineData(1f, 20f)]
    public void Reaching_limbs_stay_put_while_the_body_moves_and_a_lagging_bone_comes_late(float time, float headTurn)
    {
        SceneObject figure = StageObject.Instantiate(PackagedResources.Load<SceneObject>("Bones")!);
        PackagedResources.Load<AnimationClip>("Crouch")!.SampleAnimation(figure, time);

        // The second pose lowers and turns the pelvis without naming a goal, so the goals taken
        // over from Guard have to hold at every time tested, in position and in rotation.
        Assert.InRange((Bone("L Foot").Position - new Vector3(-0.1f, 0.07f, 0.1f)).Length, 0f, 0.003f);
        Assert.InRange((Bone("R Hand").Position - new Vector3(0.3f, 1.1f, 0.2f)).Length, 0f, 0.003f);
        Assert.InRange(Quaternion.Angle(Bone("L Foot").Rotation, Quaternion.Identity), 0f, 0.5f);
        Assert.InRange(Quaternion.Angle(Bone("R Hand").Rotation, Quaternion.Euler(-40, 10, 0)), 0f, 0.5f);
        Assert.True(Bone("L Calf").Position.Z > 0.1f, "the knee bends backwards");
        // The local rotation leaves out the turn that the head gets from the pelvis.
        Assert.Equal(headTurn, Quaternion.Angle(Bone("Head").LocalRotation, Quaternion.Identity), 0.5f);

        // Descriptions use the short bone names, while the nodes carry the prefix. Single also
        // fails if a name occurs twice.
        SceneNode Bone(string name) =>
            figure.GetComponentsInChildren<SceneNode>().Single(node => node.Name == "Bip01 " + name);
    }

    /// <summary>
    /// The file is called Bad, so the first and fifth rows refer to themselves. "Foot" without a
    /// side fits both feet, and a reach needs a limb of two bones, which the spine is not.
    /// </summary>
    [Theory]
    [InlineData(MeshOnBones + """, "Shapes": [{ "Include": "Bad" }]""", "includes itself")]
    [InlineData(MeshOnBones + """, "Shapes": [{ "Include": "Gone" }]""", "no file")]
    [InlineData(MeshOnBones + """, "Shapes": [{ "Style": "silk", "Bone": "Head" }]""", "no style")]
    [InlineData(MeshOnBones + """, "Shapes": [{ "Bone": "Foot" }]""", "several bones")]
    [InlineData(ClipOnBones + """, "Poses": [{ "Like": "Bad" }]""", "its own")]
    [InlineData(ClipOnBones + """, "Poses": [{ "Reach": { "Spine": [0, 1, 0] } }]""", "two bones")]
    public void A_faulty_description_is_reported(string fields, string message)
    {
        // The source has a folder of its own, so the packed output does not land among the files
        // being read.
        string source = Directory.CreateDirectory(Path.Combine(Folder, "source")).FullName;
        File.Copy(Repository.File("tests/stage/animation/people/Bones.template.json"), source + "/Bones.template.json");
        File.WriteAllText(source + "/Bad.asset.json", $"{{ {fields} }}");

        Assert.Contains(message, Assert.Single(ContentPacker.Pack([source], Path.Combine(Folder, "out"))).Message);
    }
}
