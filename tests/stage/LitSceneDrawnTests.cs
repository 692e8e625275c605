using Stage;
using Stage.Graphics;

namespace Tests;

public sealed class LitSceneDrawnTests() : DrawnTest(960, 540)
{
    internal static Mesh Sphere(int rings = 32)
    {
        List<Vector3> vertices = [];
        List<Vector4> uv = [];
        List<int> triangles = [];
        for (int y = 0; y <= rings; y++)
            for (int x = 0; x <= rings * 2; x++)
            {
                float a = y * MathF.PI / rings, b = x * MathF.PI / rings;
                vertices.Add(new(MathF.Sin(a) * MathF.Cos(b) * 0.5f, MathF.Cos(a) * 0.5f, MathF.Sin(a) * MathF.Sin(b) * 0.5f));
                uv.Add(new((float)x / rings, 1f - (float)y / rings, 0, 0));
                if (x == rings * 2 || y == rings) continue;
                int i = y * (rings * 2 + 1) + x, below = i + rings * 2 + 1;
                triangles.AddRange([i, i + 1, below, i + 1, below + 1, below]);
            }
        Mesh mesh = new() { Vertices = [.. vertices], Normals = [.. vertices.Select(v => v.Normalized)], Uv = [.. uv], Triangles = [.. triangles] };
        mesh.RecalculateTangents();
        return mesh;
    }

    internal static Mesh Box()
    {
        List<Vector3> vertices = [], normals = [];
        List<int> triangles = [];
        foreach (Vector3 n in (Vector3[])[new(1, 0, 0), new(-1, 0, 0), new(0, 1, 0), new(0, -1, 0), new(0, 0, 1), new(0, 0, -1)])
        {
            Vector3 u = MathF.Abs(n.Y) > 0 ? Vector3.Right : Vector3.Up, r = Vector3.Cross(u, n);
            int i = vertices.Count;
            foreach (var (x, y) in ((float, float)[])[(-1, -1), (-1, 1), (1, 1), (1, -1)]) { vertices.Add((n + r * x + u * y) * 0.5f); normals.Add(n); }
            triangles.AddRange([i, i + 2, i + 1, i, i + 3, i + 2]);
        }
        return new() { Vertices = [.. vertices], Normals = [.. normals], Triangles = [.. triangles] };
    }

    private static SceneObject Add(Mesh mesh, Vector3 at, Vector3 scale, Color color, float metal = 0, float gloss = 0.4f)
    {
        SceneObject o = new("Thing");
        o.AddComponent<MeshFilter>().SharedMesh = mesh;
        SceneMaterial material = new(Shader.Find("Stage/Lit")!) { Color = color };
        material.SetFloat("_Metallic", metal);
        material.SetFloat("_Glossiness", gloss);
        o.AddComponent<MeshRenderer>().SharedMaterial = material;
        (o.Node.Position, o.Node.LocalScale) = (at, scale);
        return o;
    }

    [Fact]
    public void A_scene_under_the_sun_has_shadows_sky_and_fog()
    {
        SceneObject eye = new("Camera");
        Camera camera = eye.AddComponent<Camera>();
        eye.AddComponent<CameraData>().PostProcessing = true;
        eye.Node.Position = new(0, 3.2f, -10);
        eye.Node.EulerAngles = new(8, 0, 0);
        camera.FieldOfView = 50;
        Light sun = new SceneObject("Sun").AddComponent<Light>();
        (sun.Type, sun.Intensity, sun.Color, sun.Shadows) = (LightType.Directional, 1.9f, new(1, 0.93f, 0.8f), LightShadows.Soft);
        sun.Node.EulerAngles = new(38, 40, 0);
        VolumeProfile profile = new();
        profile.Add<ToneCurve>().Mode.Override(ToneMode.Filmic);
        profile.Add<Bloom>().Intensity.Override(0.25f);
        profile.Add<Vignette>().Intensity.Override(0.18f);
        new SceneObject("Volume").AddComponent<Volume>().SharedProfile = profile;
        (RenderSettings.Fog, RenderSettings.FogColor, RenderSettings.FogStartDistance, RenderSettings.FogEndDistance) = (true, new(0.72f, 0.80f, 0.88f), 20, 160);

        Mesh ball = Sphere(), box = Box();
        Add(box, new(0, -0.5f, 40), new(200, 1, 200), new(0.45f, 0.52f, 0.33f), 0, 0.15f);
        Add(ball, new(-2.6f, 1, 0), new(2, 2, 2), new(0.80f, 0.22f, 0.16f), 0, 0.75f);
        Add(ball, new(0.2f, 1.2f, 1.5f), new(2.4f, 2.4f, 2.4f), new(0.95f, 0.78f, 0.45f), 1, 0.7f);
        Add(box, new(3.2f, 1, 0.5f), new(1.6f, 2, 1.6f), new(0.30f, 0.45f, 0.65f)).Node.EulerAngles = new(0, 30, 0);
        for (int i = 0; i < 14; i++) Add(box, new(-30 + i * 5, 3, 14 + i % 3 * 14), new(1.4f, 6 + i % 4 * 2, 1.4f), new(0.72f, 0.68f, 0.60f));

        AssertLooksLike("lit-scene", Shot());
        Assert.DoesNotContain(Log, line => line.Kind == LogKind.Error);
    }
}
