/*
 * Draws small scenes on black and checks single pixels to see that geometry, order, passes,
 * uniforms and texture storage come out right. The constructor adds the camera, and the test
 * runner creates the class anew for each test, so each begins with that camera alone. Ten pixels
 * make one unit around the middle of the picture at (160, 90), which is how the sampled positions
 * follow from the objects' sizes. Several tests draw more than once, because they are about state
 * that could linger from an earlier draw.
 */
using Stage;

namespace Stage.Tests;

/// <summary>How meshes, sprites, materials and textures are drawn.</summary>
public sealed class ModelDrawnTests : FlatSceneTest
{
    public ModelDrawnTests() => AddCamera(Color.Black);

    [Fact]
    public void One_more_material_outlines_a_model_also_a_mirrored_one()
    {
        SceneMaterial outline = new(Shader.Find("Outline")!);
        outline.SetColor("_OutlineColor", Color.Green);
        outline.SetFloat("_OutlineWidth", 40);
        MeshRenderer ball = AddQuad(Unlit(Color.Red), Vector3.Zero, 1);
        ball.GetComponent<MeshFilter>()!.SharedMesh = LitSceneDrawnTests.Sphere();
        // The mesh has a single part, so the second material draws that part once more.
        ball.SharedMaterials = [ball.SharedMaterial, outline];

        // A negative scale reverses the winding of the triangles. If culling did not follow, the
        // outline's wrong side could cover the red middle.
        foreach (float across in (float[])[6, -6])
        {
            ball.Node.LocalScale = new(across, 6, 6);
            Texture2D shot = Shot();
            AssertNear(Color.Red, Middle(shot));
            AssertNear(Color.Green, shot.GetPixel(195, 90));
        }
    }

    [Fact]
    public void Bones_and_blend_shapes_move_a_mesh_as_its_baked_form_says()
    {
        Mesh mesh = Mesh.Quad(2, 2);
        // Four bone indices and four weights belong to each vertex. The first two vertices follow
        // bone 0 alone, the other two follow bones 1 and 0 by half each.
        mesh.SetBoneWeights(
            [0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0],
            [1, 0, 0, 0, 1, 0, 0, 0, 0.5f, 0.5f, 0, 0, 0.5f, 0.5f, 0, 0]
        );
        mesh.AddBlendShape("tall", [Vector3.Zero, Vector3.Up * 8, Vector3.Up * 8, Vector3.Zero]);
        SkinnedRenderer skin = new SceneObject("Skin").AddComponent<SkinnedRenderer>();
        skin.SharedMesh = mesh;
        skin.SharedMaterial = Unlit(Color.Red);
        skin.Bones = [skin.Node, new SceneObject("Bone").Node];
        skin.Bones[1]!.Position = new(10, 0, 0);
        skin.SetBlendShapeWeight(0, 50);

        Texture2D shot = Shot();
        Mesh baked = new();
        skin.BakeMesh(baked);

        // The upper right corner starts at (1, 1). Half of the bone's 10 units adds 5 to x and
        // half of the shape's 8 adds 4 to y, which gives (6, 5).
        Assert.Equal(new Vector3(6, 5, 0), baked.Bounds.Max);
        // The three pixels lie at (5.6, 4.6), (6.4, 4.6) and (5.6, 5.4): just inside that corner,
        // past its right edge and above its top.
        AssertNear(Color.Red, shot.GetPixel(216, 136));
        AssertNear(Color.Black, shot.GetPixel(224, 136));
        AssertNear(Color.Black, shot.GetPixel(216, 144));
    }

    [Fact]
    public void Sprites_that_are_drawn_together_keep_their_order_with_everything_else()
    {
        // Each sprite is 4 units wide and starts at twice its order, so it overlaps half of its
        // neighbour and the order decides who shows there.
        SpriteRenderer Add(int order, Color color, Texture2D texture)
        {
            SpriteRenderer sprite = new SceneObject("Sprite").AddComponent<SpriteRenderer>();
            sprite.Sprite = Sprite.Create(texture, new(0, 0, 4, 4), Vector2.Zero, 1);
            sprite.Color = color;
            sprite.SortingOrder = order;
            sprite.Node.Position = new(order * 2, 0, 0);
            return sprite;
        }
        // Added from last to first, so the order of creation cannot produce the expected picture
        // by chance.
        Add(3, Color.White, Texture2D.LinearGray)
            .Sprite!.OverrideGeometry([new(0, 0), new(0, 4), new(4, 0)], [0, 1, 2]);
        Add(2, Color.Blue, Texture2D.White);
        Add(0, Color.Red, Texture2D.White);
        // A mesh between the sprites in order: drawing all sprites in one go would put it wrongly
        // above or below all of them.
        AddQuad(new(Shader.Find("Sprites/Default")!) { Color = Color.Green }, new(4, 2, 0), 4).SortingOrder = 1;

        Texture2D shot = Shot();

        // Linear gray is half the light, which is 188 as an sRGB byte.
        Color[] expected = [Color.Red, Color.Green, Color.Blue, new Color32(188, 188, 188, 255)];
        for (int i = 0; i < expected.Length; i++)
            AssertNear(expected[i], shot.GetPixel(170 + i * 20, 95));
        AssertNear(Color.Black, shot.GetPixel(255, 125)); // beside the triangle
    }

    [Fact]
    public void The_level_of_detail_and_the_material_choose_among_passes()
    {
        // PASS is 0 in the first pass and 1 in the second, so red and green tell which one was
        // drawn.
        SceneMaterial material = Written(
            "#pragma pass Forward lod=100\n#pragma pass Forward lod=300",
            "color = vec4(1 - PASS, PASS, 0.0, 1.0);"
        );
        AddQuad(material, Vector3.Zero, 6);

        AssertNear(Color.Green, Middle(Shot()));
        // Rules out the pass with lod=300 and leaves the one with 100.
        Shader.GlobalMaximumLod = 200;
        AssertNear(Color.Red, Middle(Shot()));
        material.SetPassEnabled("Forward", false);
        AssertNear(Color.Black, Middle(Shot()));
    }

    [Fact]
    public void An_array_that_a_material_does_not_set_is_zero_whatever_was_drawn_before()
    {
        SceneMaterial without = Written("uniform vec4 _Tones[2];", "color = _Tones[1];");
        // Both materials share one shader, so an array left behind by one draw would be visible in
        // the next.
        SceneMaterial with = new(without.Shader);
        with.SetVectorArray("_Tones", [Color.Green, Color.Red]);
        AddQuad(with, new(0, 0, -1), 4);
        AddQuad(without, Vector3.Zero, 8);
        // Draws a frame beforehand, so that the values have been set at least once whichever quad
        // is drawn first.
        Frames(1);
        Texture2D shot = Shot();
        AssertNear(Color.Red, Middle(shot));
        AssertNear(Color.Black, shot.GetPixel(130, 90));
    }

    [Fact]
    public void A_line_is_as_wide_beside_its_corners_as_along_its_way()
    {
        QualitySettings.AntiAliasing = 1;
        LineRenderer line = new SceneObject("Line").AddComponent<LineRenderer>();
        (line.Positions, line.Loop) = ([new(-8, -4, 0), new(-8, 4, 0), new(8, 4, 0), new(8, -4, 0)], true);
        (line.StartWidth, line.EndWidth) = (1, 1);
        Texture2D shot = Shot();
        foreach (int y in (int[])[62, 90, 118])
            Assert.Equal(20, shot.GetPixels(0, y, 320, 1).Count(c => c.R > 0.5f));
    }

    [Fact]
    public void A_texture_shows_its_latest_pixels_after_every_kind_of_change()
    {
        Texture2D texture = new(8, 8);
        AddQuad(Unlit(Color.White, texture), Vector3.Zero, 6);
        Action[] changes =
        [
            () => { },
            () => QualitySettings.MasterTextureLimit = 2,
            () => { },
            () => texture.Resize(16, 4),
            texture.Compress,
            () => { },
        ];
        // Every round fills in a new colour after its change, from blue at i = 0 to red at i = 5,
        // so pixels left over from an earlier round are noticed. The empty changes test a plain
        // update of whatever storage the previous change left.
        foreach (var (i, change) in changes.Index())
        {
            Color color = new(i / 5f, 0.5f, 1f - i / 5f);
            change();
            texture.Raw.Fill(color);
            texture.Apply();
            AssertNear(color, Middle(Shot()), 6, $"after change {i}");
        }
    }

    [Fact]
    public void A_target_begins_with_zeros_gives_back_what_was_drawn_and_is_never_read_while_it_is_drawn_on()
    {
        Texture2D source = new(1, 1);
        Texture2D read = new(1, 1);
        source.SetPixel(0, 0, new Color32(10, 100, 200, 255));
        RenderTexture target = new(4, 4, samples: 4);
        Color ReadBack()
        {
            // Chosen anew for each reading, so the result does not depend on what the calls in
            // between left active.
            RenderTexture.Active = target;
            read.ReadPixels(new(0, 0, 1, 1), 0, 0);
            return read.GetPixel(0, 0);
        }

        Assert.Equal(Color.Clear, ReadBack());
        Host.Graphics.Blit(source, target);
        AssertNear(source.GetPixel(0, 0), ReadBack(), 1);
        // Changing the sample count needs new storage, which has to begin with zeros again instead
        // of the blitted colour.
        target.Samples = 1;
        Assert.Equal(Color.Clear, ReadBack());
        Host.Graphics.Blit(target, target);
        // The target held only zeros before, so white cannot come from its own content: while a
        // target is drawn on, white takes its place as the source.
        Assert.Equal(Color.White, ReadBack());
    }
}
