/*
 * Checks that meshes made of several kinds of primitives draw correctly, and that blend shapes
 * with several frames move vertices as their weights say. The drawing test takes the same shape
 * from code or from authored content, colours each part through its third coordinates and reads
 * the colours back from a picture. The blend shape test needs no picture, as it bakes the skinned
 * mesh and compares one vertex.
 */
using Stage;

namespace Stage.Tests;

public sealed class MeshPartsDrawnTests : FlatSceneTest
{
    /// <summary>A mesh with a quad, a frame of lines around it and a point, whose third coordinates are colours.</summary>
    private static Mesh Sampler()
    {
        Mesh mesh = new()
        {
            Vertices = [new(-2, -2, 0), new(-2, 2, 0), new(2, 2, 0), new(2, -2, 0), new(6.05f, 0.05f, 0)],
            Uv3 = [.. Enumerable.Repeat(new Vector4(1, 0, 0, 1), 4), new(0, 1, 0, 1)],
        };
        // Adds the quad's corners at twice the distance as vertices 5 to 8, behind the quad's 0 to
        // 3 and the point's 4.
        mesh.Vertices = [.. mesh.Vertices, .. mesh.Vertices[..4].Select(corner => corner * 2)];
        mesh.Uv3 = [.. mesh.Uv3, .. Enumerable.Repeat(new Vector4(0, 0, 1, 1), 4)];
        mesh.SetIndices([0, 1, 2, 3], MeshTopology.Quads, 0);
        // Takes five indices from position 1 on, which are 0, 1, 2, 3, 0, and adds 5 to each,
        // giving the closed frame 5, 6, 7, 8, 5. The nines at both ends lie outside the range and
        // would point past the last vertex if they were used.
        mesh.SetIndices([9, 0, 1, 2, 3, 0, 9], MeshTopology.LineStrip, 1, firstVertex: 5, start: 1, count: 5);
        mesh.SetIndices([4], MeshTopology.Points, 2);
        return mesh;
    }

    private static Mesh Authored()
    {
        // Spells out the result of Sampler, with the offset already added to the frame's indices.
        string content = PackedContent.OfTexts(
            (
                "Parts.asset.json",
                """
                {
                  "class": "Mesh",
                  "Vertices": [[-2, -2, 0], [-2, 2, 0], [2, 2, 0], [2, -2, 0], [6.05, 0.05, 0], [-4, -4, 0], [-4, 4, 0], [4, 4, 0], [4, -4, 0]],
                  "Uv3": [[1, 0, 0, 1], [1, 0, 0, 1], [1, 0, 0, 1], [1, 0, 0, 1], [0, 1, 0, 1], [0, 0, 1, 1], [0, 0, 1, 1], [0, 0, 1, 1], [0, 0, 1, 1]],
                  "SubMeshes": [[0, 1, 2, 3], [5, 6, 7, 8, 5], [4]],
                  "Topologies": ["Quads", "LineStrip", "Points"]
                }
                """
            )
        );
        using Stage.Assets.ContentStore store = new(content);
        return (Mesh)store.Load("Parts", typeof(Mesh))!;
    }

    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    public void Quads_lines_and_points_are_drawn_in_the_colours_of_their_third_coordinates(
        bool authored,
        bool forgotten
    )
    {
        AddCamera(Color.Black);
        // Without smoothing, lines and points that are one pixel wide keep their full colour.
        QualitySettings.AntiAliasing = 1;
        Mesh mesh = authored ? Authored() : Sampler();
        if (forgotten)
            mesh.Upload(forget: true);
        // The shader hands the third coordinates on unchanged, so a wrong colour means wrong
        // vertex data or wrong indices.
        SceneMaterial material = new(
            new Shader(
                """
                #pragma shader "Test/ThirdUv"
                #include "stage.glsl"
                VARY vec4 tint;
                #ifdef VERTEX
                void main() { tint = vertexUv3; gl_Position = ToClip(WorldPosition(vertexPosition)); }
                #else
                out vec4 color;
                void main() { color = tint; }
                #endif
                """,
                "third.glsl"
            )
        );
        MeshRenderer renderer = AddQuad(material, default, 1);
        renderer.GetComponent<MeshFilter>()!.SharedMesh = mesh;
        // One material for each of the three parts.
        renderer.SharedMaterials = [material, material, material];
        Texture2D shot = Shot();
        AssertNear(Color.Red, shot.GetPixel(165, 95));
        // Lies at x = 3, between the quad's edge at 2 and the frame at 4, so it stays black only
        // if the frame is drawn as lines and not filled.
        AssertNear(Color.Black, shot.GetPixel(190, 90));
        // The frame runs along the border between two pixels, x = 4 being column 200, and may land
        // on either side. The brightest of nine pixels finds it in both cases.
        Color Brightest(int x, int y) => shot.GetPixels(x - 1, y - 1, 3, 3).MaxBy(pixel => pixel.Grayscale);
        AssertNear(Color.Blue, Brightest(200, 95));
        AssertNear(Color.Blue, Brightest(165, 130));
        AssertNear(Color.Green, Brightest(220, 90));
        AssertNoErrors();
    }

    [Theory]
    [InlineData(25, 1)]
    [InlineData(50, 2)]
    [InlineData(75, 2)]
    [InlineData(100, 2)]
    [InlineData(150, 2)]
    public void A_blend_shape_passes_through_its_frames(float weight, float y)
    {
        Mesh mesh = new() { Vertices = [Vector3.Zero] };
        mesh.AddBlendShapeFrame("Jump", 50, [new(0, 2, 0)]);
        mesh.AddBlendShapeFrame("Jump", 100, [new(4, 2, 0)]);
        // A frame's weight has to be greater than the one before it, and its offsets have to match
        // the mesh's vertex count; both calls must fail without adding a frame.
        Assert.Throws<ArgumentException>(() => mesh.AddBlendShapeFrame("Jump", 100, [default]));
        Assert.Throws<ArgumentException>(() => mesh.AddBlendShapeFrame("Jump", 120, []));
        SkinnedRenderer renderer = new SceneObject("Skin").AddComponent<SkinnedRenderer>();
        // The renderer gets a copy, so the frames have to survive copying as well.
        renderer.SharedMesh = StageObject.Instantiate(mesh);
        renderer.SetBlendShapeWeight(0, weight);
        Mesh baked = new();
        renderer.BakeMesh(baked);
        // The first frame is reached at 50 and the second at 100. At 75 x is 25 / 50 * 4 = 2; at
        // 150 the last step goes on to x = 8, while y stays 2 because both frames agree on it.
        Assert.Equal(new Vector3(MathF.Max(0, weight - 50) / 50 * 4, y, 0), baked.Vertices[0]);
        // The bounds have to cover the shape up to a weight of 100, but not what lies beyond the
        // last frame.
        Assert.True(weight > 100 || renderer.Bounds.Contains(baked.Vertices[0]));
    }
}
