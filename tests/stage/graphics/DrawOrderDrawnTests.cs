/*
 * Checks the sequence in which the pipeline issues its draws. Tests lay flat quads over one
 * another and read which colour ends on top, or read the counters in Host.Graphics.Stats. The
 * constructor has already added a black camera, so a test adds its objects, calls Shot and looks
 * at the pixel where they overlap. The camera looks along +z from z = -10, so a smaller z is
 * nearer. Counters are read before the next shot is taken.
 */
using Stage;

namespace Stage.Tests;

/// <summary>The order of draws, and the work that they cost the driver.</summary>
public sealed class DrawOrderDrawnTests : FlatSceneTest
{
    public DrawOrderDrawnTests() => AddCamera(Color.Black);

    [Fact]
    public void Transparent_objects_are_drawn_back_to_front_unless_they_have_priorities()
    {
        SceneMaterial Glass(Color color) => new(Shader.Find("Sprites/Default")!) { Color = color };
        MeshRenderer green = AddQuad(Glass(Color.Green), new(0, 0, 2), 4);
        MeshRenderer red = AddQuad(Glass(Color.Red), new(0, 0, 1), 4);
        AddQuad(Glass(Color.Blue), new(0, 0, 3), 4);
        AssertNear(Color.Red, Middle(Shot()));
        green.Priority = 1;
        AssertNear(Color.Green, Middle(Shot()));
        (green.Priority, red.Priority) = (0, -1);
        // Red goes first with -1 although it is nearest. Blue and green share priority 0 and fall
        // back on depth, z = 3 before z = 2, so green ends on top.
        AssertNear(Color.Green, Middle(Shot()));
    }

    [Fact]
    public void Objects_at_equal_depth_keep_their_order_when_another_is_destroyed_and_when_they_blink()
    {
        SceneMaterial Glass(Color color) => new(Shader.Find("Sprites/Default")!) { Color = color };
        MeshRenderer another = AddQuad(Glass(Color.Blue), new(8, 0, 0), 1);
        MeshRenderer below = AddQuad(Glass(Color.Red), Vector3.Zero, 4);
        AddQuad(Glass(Color.Green), Vector3.Zero, 4);

        StageObject.DestroyNow(another.Owner);
        AssertNear(Color.Green, Middle(Shot()));
        // Green was added after red and has to stay on top: a renderer that comes back after a
        // frame must not move to the end of the order.
        below.Enabled = false;
        Frames(1);
        below.Enabled = true;
        AssertNear(Color.Green, Middle(Shot()));
    }

    [Fact]
    public void Opaque_objects_are_grouped_by_material_within_a_depth_band_and_bands_go_front_to_back()
    {
        Host.Graphics.Pipeline.FiltersEdges = true;
        SceneMaterial[] materials = [.. Enumerable.Range(0, 4).Select(_ => Unlit(Color.Red, new Texture2D(2, 2)))];
        // Neighbours in depth have different materials, so a strict sort by depth would change the
        // material at nearly every draw. Grouped, the hundred quads need 4 changes, and the two
        // extra draws make 6.
        for (int i = 0; i < 100; i++)
            AddQuad(materials[i % 4], new(0, 0, i * 0.01f), 1);
        Frames(2);
        var stats = Host.Graphics.Stats;
        // Two more draws copy the image and smooth its edges.
        Assert.Equal((102, 204, 6, 6), (stats.Draws, stats.Triangles, stats.MaterialChanges, stats.TextureChanges));

        // Without a depth test, the last draw wins.
        SceneMaterial far = Written("#pragma pass Forward test=Always", "color = vec4(0, 1, 0, 1);");
        SceneMaterial near = Written("#pragma pass Forward test=Always", "color = vec4(0, 0, 1, 1);");
        // The far quad is added first, so green on top shows that z = 100 was drawn after z = 30.
        AddQuad(far, new(0, 0, 100), 4);
        AddQuad(near, new(0, 0, 30), 4);
        AssertNear(Color.Green, Middle(Shot()));
    }

    [Fact]
    public void A_further_material_is_drawn_after_the_one_that_it_coats()
    {
        SceneMaterial coat = Unlit(Color.Green);
        SceneMaterial under = Unlit(Color.Red);
        AddQuad(under, Vector3.Zero, 4).SharedMaterials = [under, coat];
        AssertNear(Color.Green, Middle(Shot()));
    }

    [Fact]
    public void A_property_block_that_changes_between_two_draws_is_sent_again()
    {
        SceneMaterial material = Unlit(Color.White);
        Mesh quad = Mesh.Quad(4, 4);
        PropertyBlock block = new();
        Host.Graphics.CameraDraws += (step, view) =>
        {
            if (step != Stage.Graphics.CameraStep.AfterOpaque)
                return;
            foreach (var (x, color) in new[] { (-5f, Color.Red), (5f, Color.Green) })
            {
                // Both draws share one block object, so telling blocks apart by reference alone
                // would leave the second quad red.
                block.SetColor("_Color", color);
                view.Commands.DrawMesh(quad, Matrix4x4.Translate(new(x, 0, 0)), material, block: block);
            }
        };
        Texture2D shot = Shot();
        AssertNear(Color.Red, shot.GetPixel(110, 90));
        AssertNear(Color.Green, shot.GetPixel(210, 90));
    }

    [Fact]
    public void Each_pose_is_uploaded_once_a_frame_and_an_animated_blend_shape_allocates_nothing()
    {
        Light sun = new SceneObject("Sun").AddComponent<Light>();
        (sun.Type, sun.Shadows) = (LightType.Directional, LightShadows.Hard);
        Mesh mesh = Mesh.Quad(2, 2);
        mesh.BoneWeights = [.. Enumerable.Repeat(new BoneWeight { Weight0 = 1 }, 4)];
        // Two of the four corners rise by 8 at full weight. At step 10 the weight is 50, so the
        // upper edge lies at 1 + 4 = 5 units, pixel 140, between the rows 136 and 144 read below.
        mesh.AddBlendShape("tall", [Vector3.Zero, Vector3.Up * 8, Vector3.Up * 8, Vector3.Zero], new Vector3[4]);
        SkinnedRenderer Add(float x)
        {
            SkinnedRenderer skin = new SceneObject("Skin").AddComponent<SkinnedRenderer>();
            (skin.SharedMesh, skin.Bones) = (mesh, [skin.Node]);
            skin.SharedMaterials = [new(Shader.Find("Stage/Lit")!), Unlit(Color.Red)];
            skin.Node.Position = new(x, 0, 0);
            return skin;
        }
        SkinnedRenderer moving = Add(0);
        Add(-10);
        long BytesOfFrame(int step)
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            moving.Node.Position = new(step, 0, 0);
            moving.SetBlendShapeWeight(0, step * 5);
            Host.Step();
            return GC.GetAllocatedBytesForCurrentThread() - before;
        }

        foreach (int step in new[] { 1, 2, 3 })
            BytesOfFrame(step);
        // Repeating step 3 changes neither position nor weight, so this frame gives the limit for
        // the animated one. The steps before it keep one-time allocations out of the measure.
        long unchanged = BytesOfFrame(3);
        Assert.InRange(BytesOfFrame(10), 0, unchanged);
        Assert.InRange(Host.Graphics.Stats.Draws, 7, 14);
        Assert.Equal((1, 0), (Host.Graphics.Stats.PoseUploads, Host.Graphics.Stats.MeshUploads));
        Texture2D shot = Shot();
        AssertNear(Color.Red, shot.GetPixel(260, 136));
        AssertNear(Color.Black, shot.GetPixel(260, 144));
        AssertNear(Color.Red, shot.GetPixel(60, 90));
    }
}
