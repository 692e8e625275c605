/*
 * Compares two draw orders of the same 2,000 quads to show what switching materials costs. Each
 * benchmark has its own setup, which calls Open with a different rule from quad number to
 * material; everything else in the scene is equal. Both then just step the host, and Close prints
 * the graphics statistics while the host still exists.
 */
using BenchmarkDotNet.Attributes;
using Stage;

namespace Bench;

/// <summary>
/// A whole frame of 2,000 small opaque quads with eight textured materials, which either alternate with depth or lie in
/// eight groups. Needs a screen; with LP_NUM_THREADS=0 the time is all that the processor spends.
/// </summary>
[MemoryDiagnoser]
public class InterleavedQuads
{
    private const int Count = 2000;
    private const int Materials = 8;
    private const int Across = 50;
    private string folder = "";
    private StageHost host = null!;

    /// <summary>
    /// Integer division gives runs of 250 quads: 0 to 249 get material 0, 250 to 499 material 1.
    /// </summary>
    [GlobalSetup(Target = nameof(Grouped))]
    public void OpenGrouped() => Open(quad => quad * Materials / Count);

    /// <summary>
    /// Neighbours in depth always differ in material: quads 0 to 7 get materials 0 to 7, and quad 8
    /// gets 0 again.
    /// </summary>
    [GlobalSetup(Target = nameof(Interleaved))]
    public void OpenInterleaved() => Open(quad => quad % Materials);

    [GlobalCleanup]
    public void Close()
    {
        Console.WriteLine($"// {host.Graphics.Stats}");
        host.Dispose();
        Directory.Delete(folder, true);
    }

    [Benchmark(Baseline = true)]
    public void Grouped() => host.Step();

    [Benchmark]
    public void Interleaved() => host.Step();

    private void Open(Func<int, int> materialOf)
    {
        folder = Directory.CreateTempSubdirectory("bench-").FullName;
        host = new(
            new HostOptions(folder, folder)
            {
                Step = 0.02f,
                Headless = false,
                Width = 128,
                Height = 128,
            }
        );
        QualitySettings.AntiAliasing = 1;
        Camera camera = new SceneObject("Camera").AddComponent<Camera>();
        camera.Orthographic = true;
        camera.OrthographicSize = 64;
        camera.ClearFlags = CameraClear.SolidColor;
        SceneMaterial[] materials = new SceneMaterial[Materials];
        for (int i = 0; i < Materials; i++)
            materials[i] = new(Shader.Find("Stage/Unlit")!) { MainTexture = new Texture2D(4, 4) };
        Mesh mesh = Mesh.Quad();
        for (int i = 0; i < Count; i++)
        {
            SceneObject quad = new("Quad");
            quad.AddComponent<MeshFilter>().SharedMesh = mesh;
            quad.AddComponent<MeshRenderer>().SharedMaterial = materials[materialOf(i)];
            // Depth rises with the quad's number, so the rule for materials also decides their
            // order in depth. Quad 1999 lies at 49, 39, 104.95.
            quad.Node.Position = new(i % Across, i / Across, 5 + i * 0.05f); // across five depth bands
        }
    }
}
