/*
 * Packs a textured glTF square, draws it under a directional light and reads single pixels of the
 * picture. Square writes the model as text, with its vertices and the two images from Picture
 * embedded as base64. The test then varies tangents, mirroring, the side that is seen and the
 * combining of meshes, and expects the dome to be lit from the same direction each time. Geometry,
 * camera and pixel positions depend on each other, so a change to one of them needs a change to
 * the rest.
 */
using System.Runtime.InteropServices;
using Stage.Assets;
using Stage.Content;

namespace Stage.Tests;

/// <summary>An imported square whose normal map shows a dome, and whose upper left corner is cut out.</summary>
public sealed class ImportedMaterialDrawnTests() : DrawnTest(160, 160)
{
    private const int MapSize = 32;

    /// <param name="pixel">Gets x to the right and y upwards, both from -1 to 1.</param>
    private static string Picture(Func<float, float, Color> pixel)
    {
        Texture2D picture = new(MapSize, MapSize);
        // The function is asked at the centres of pixels, from -0.96875 to 0.96875, so that the
        // picture is symmetric about zero.
        for (int y = 0; y < MapSize; y++)
        for (int x = 0; x < MapSize; x++)
            picture.SetPixel(x, y, pixel((x + 0.5f) * 2 / MapSize - 1, (y + 0.5f) * 2 / MapSize - 1));
        return "data:image/png;base64," + Convert.ToBase64String(picture.EncodeToPng());
    }

    private static Color Dome(float x, float y)
    {
        // The dome is part of a sphere with radius 0.8, as 0.64 is its square, and the map is flat
        // around it.
        float height = 0.64f - x * x - y * y;
        Vector3 normal = height > 0 ? new Vector3(x, y, MathF.Sqrt(height)).Normalized : Vector3.Forward;
        // Directions from -1 to 1 are stored as colours from 0 to 1. At x = 0.48 and y = 0 the
        // normal is (0.6, 0, 0.8), which becomes (0.8, 0.5, 0.9).
        return new(normal.X / 2 + 0.5f, normal.Y / 2 + 0.5f, normal.Z / 2 + 0.5f);
    }

    private static string Square(bool hasTangents, int scaleX)
    {
        // Each vertex has a position, texture coordinates and a tangent. They make a triangle strip that faces +z.
        (float X, float Y)[] corners = [(-1, -1), (1, -1), (-1, 1), (1, 1)];
        // A vertex has 9 floats or 36 bytes, and four of them make 144. The offsets 12 and 20 in
        // the text below follow from this order. The second texture coordinate runs downwards, so
        // it is 0 at the top edge.
        float[] numbers = [.. corners.SelectMany(c => new[] { c.X, c.Y, 0, (1 + c.X) / 2, (1 - c.Y) / 2, 1, 0, 0, 1 })];
        string buffer = Convert.ToBase64String(MemoryMarshal.AsBytes(numbers.AsSpan()));
        // The cutoff of 0.7 lies between the two alpha values, so only the upper left corner is
        // dropped.
        string colors = Picture((x, y) => Color.White.WithAlpha(x < -0.6f && y > 0.6f ? 0.6f : 0.8f));
        // The numbers stay in the buffer in either case. Without the attribute the mesh comes with
        // no tangents, and the normal map must be lit the same way.
        string tangents = hasTangents ? "\"TANGENT\": 2," : "";
        return $$"""
            { "asset": { "version": "2.0" }, "scenes": [{ "nodes": [0] }], "nodes": [{ "mesh": 0, "scale": [{{scaleX}}, 1, 1] }],
              "meshes": [{ "primitives": [{ "mode": 5, "material": 0, "attributes": { {{tangents}} "POSITION": 0, "TEXCOORD_0": 1 } }] }],
              "materials": [{ "alphaMode": "MASK", "alphaCutoff": 0.7, "doubleSided": true, "normalTexture": { "index": 0 },
                "pbrMetallicRoughness": { "metallicFactor": 0, "baseColorTexture": { "index": 1 } } }],
              "images": [{ "uri": "{{Picture(
                Dome
            )}}" }, { "uri": "{{colors}}" }], "textures": [{ "source": 0 }, { "source": 1 }],
              "accessors": [{ "bufferView": 0, "componentType": 5126, "type": "VEC3", "count": 4 },
                { "bufferView": 0, "byteOffset": 12, "componentType": 5126, "type": "VEC2", "count": 4 },
                { "bufferView": 0, "byteOffset": 20, "componentType": 5126, "type": "VEC4", "count": 4 }],
              "bufferViews": [{ "buffer": 0, "byteLength": 144, "byteStride": 36 }],
              "buffers": [{ "byteLength": 144, "uri": "data:application/octet-stream;base64,{{buffer}}" }] }
            """;
    }

    [Theory]
    [InlineData(true, 1, false)]
    [InlineData(false, 1, false)]
    [InlineData(true, -1, false)]
    [InlineData(true, -1, false, true)]
    [InlineData(true, 1, true)] // From behind, the dome is a dent.
    public void A_normal_map_is_lit_from_the_right_side_and_a_cut_out_shows_the_background(
        bool hasTangents,
        int scaleX,
        bool fromBehind,
        bool isCombined = false
    )
    {
        Shader.EnableKeyword("_NORMALMAP_NEW");
        Shader.EnableKeyword("_ALPHATEST_ON_NEW");
        Assert.Empty(ContentTests.PackInto(Folder, ("Tile.gltf", Square(hasTangents, scaleX))));
        using ContentStore store = new(Folder + "/out");
        SceneObject tile = StageObject.Instantiate((SceneObject)store.Load("Tile", typeof(SceneObject))!);
        // Combining bakes the node's scale, here a mirroring one, into the vertices, and the scale
        // is then reset so that it doesn't count twice. This has to happen before the tile is
        // placed, or the placement would be baked in as well.
        if (isCombined)
        {
            MeshFilter filter = tile.GetComponentInChildren<MeshFilter>()!;
            Mesh combined = new();
            combined.CombineMeshes([new() { Mesh = filter.SharedMesh, Transform = filter.Node.LocalToWorld }]);
            (filter.SharedMesh, filter.Node.LocalScale) = (combined, Vector3.One);
        }
        tile.Node.SetPositionAndRotation(new(0, 0, 3), Quaternion.Euler(0, fromBehind ? 0 : 180, 0));
        Camera camera = new SceneObject("Camera").AddComponent<Camera>();
        (camera.ClearFlags, camera.BackgroundColor) = (CameraClear.SolidColor, Color.Blue);
        (camera.Orthographic, camera.OrthographicSize) = (true, 1);
        Light sun = new SceneObject("Sun").AddComponent<Light>();
        sun.Type = LightType.Directional;
        sun.Node.EulerAngles = new(35, -45, 0); // It shines from the upper right.

        Texture2D shot = Shot();
        float bulge = fromBehind ? -1 : 1;
        // On a flat surface both pixels would be equally bright. The side towards the sun is
        // brighter on a dome and darker in a dent, hence the sign.
        Assert.InRange((shot.GetPixel(120, 80).R - shot.GetPixel(40, 80).R) * bulge, 0.1f, 1f);
        Assert.InRange((shot.GetPixel(80, 120).R - shot.GetPixel(80, 40).R) * bulge, 0.1f, 1f);
        // Mirroring, or a look from behind, brings the cut corner to the right side. No row does
        // both, which would bring it back to the left.
        int cutAt = scaleX < 0 || fromBehind ? 150 : 10;
        AssertNear(Color.Blue, shot.GetPixel(cutAt, 150));
        // The opposite corner must still be there and lit, as the blue background has no red.
        Assert.InRange(shot.GetPixel(160 - cutAt, 150).R, 0.3f, 1f);
    }
}
