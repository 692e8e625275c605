using BenchmarkDotNet.Attributes;
using Raylib_cs;
using Stage;
using Color = Raylib_cs.Color;

namespace Bench;

/// <summary>
/// A whole frame of 10,000 textured quads, against a small drawing library that shows the same. The quads and the
/// window are tiny, so that the time is that of submitting them. Needs a screen; with LP_NUM_THREADS=0 the time is all
/// that the processor spends.
/// </summary>
public class TexturedQuads
{
    private const int Count = 10_000;
    private const int Across = 100;
    private const int Side = 128;
    private string folder = "";
    private StageHost host = null!;
    private Raylib_cs.Texture2D theirTexture;

    [GlobalSetup(Target = nameof(Library))]
    public void OpenLibrary()
    {
        // In the first window of a process the library is several times slower than in any later one, which would
        // flatter us.
        OpenSprites();
        Sprites();
        Close();
        Raylib.SetTraceLogLevel(TraceLogLevel.Error);
        Raylib.InitWindow(Side, Side, nameof(TexturedQuads));
        theirTexture = Raylib.LoadTextureFromImage(Raylib.GenImageColor(4, 4, Color.White));
        Raylib.SetTextureFilter(theirTexture, TextureFilter.Bilinear);
    }

    [GlobalCleanup(Target = nameof(Library))]
    public void CloseLibrary() => Raylib.CloseWindow();

    [Benchmark(Baseline = true)]
    public void Library()
    {
        Raylib.BeginDrawing();
        Raylib.ClearBackground(Color.Black);
        for (int i = 0; i < Count; i++)
            Raylib.DrawTexturePro(
                theirTexture,
                new(0, 0, 4, 4),
                new(i % Across, i / Across, 1, 1),
                default,
                0,
                Color.White
            );
        Raylib.EndDrawing();
    }

    private void Open()
    {
        folder = Directory.CreateTempSubdirectory("bench-").FullName;
        host = new StageHost(
            new HostOptions(folder, folder)
            {
                Step = 0.02f,
                Headless = false,
                Width = Side,
                Height = Side,
            }
        );
        QualitySettings.AntiAliasing = 1;
    }

    [GlobalSetup(Target = nameof(Sprites))]
    public void OpenSprites()
    {
        Open();
        Camera camera = new SceneObject("Camera").AddComponent<Camera>();
        camera.Orthographic = true;
        camera.OrthographicSize = Side / 2;
        camera.ClearFlags = CameraClear.SolidColor;
        camera.Node.Position = new(Side / 2, Side / 2, -10);
        Sprite sprite = Sprite.Create(Stage.Texture2D.White, new(0, 0, 4, 4), Vector2.Zero, 4);
        for (int i = 0; i < Count; i++)
        {
            SpriteRenderer renderer = new SceneObject("Quad").AddComponent<SpriteRenderer>();
            (renderer.Sprite, renderer.Node.Position) = (sprite, new(i % Across, i / Across, 0));
        }
    }

    [GlobalSetup(Target = nameof(Images))]
    public void OpenImages()
    {
        Open();
        SceneNode canvas = new SceneObject("Canvas", typeof(RectNode), typeof(Canvas)).Node;
        for (int i = 0; i < Count; i++)
        {
            var node = (RectNode)new SceneObject("Quad", typeof(RectNode), typeof(Stage.UI.RawImage)).Node;
            node.SetParent(canvas, false);
            (node.SizeDelta, node.AnchoredPosition) = (Vector2.One, new(i % Across - 49.5f, i / Across - 49.5f));
        }
    }

    [GlobalCleanup(Targets = [nameof(Sprites), nameof(Images)])]
    public void Close()
    {
        host.Dispose();
        Directory.Delete(folder, true);
    }

    /// <summary>Objects of a scene, which are also culled and sorted.</summary>
    [Benchmark]
    public void Sprites() => host.Step();

    /// <summary>Images of a canvas.</summary>
    [Benchmark]
    public void Images() => host.Step();
}
