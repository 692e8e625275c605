using System.Diagnostics;
using Client.Tests;
using OrxPostProcess;
using Stage;
using Stage.Graphics;

namespace Bench;

/// <summary>
/// What each screen effect adds to a frame of 1280 x 720, as a multiple of one plain full-screen copy. Frames with and
/// without the effect take turns, so that other load on the machine affects both alike. The camera sees an empty scene:
/// no effect's cost depends on what the frame shows.
/// </summary>
internal static class EffectCosts
{
    private const int Rounds = 25;

    public static void Run()
    {
        _ = typeof(Main).Assembly; // content is checked against the classes that are loaded
        string folder = Directory.CreateTempSubdirectory("bench-").FullName;
        string content = Path.Combine(folder, "content");
        if (Packer.ContentPacker.Pack(["content/boot"], content) is [var error, ..])
            throw new InvalidDataException(error.ToString());
        using (StageHost host = new(new HostOptions(content, folder) { Step = 0.02f, Headless = false }))
            Report(host);
        Directory.Delete(folder, true);
    }

    private static void Report(StageHost host)
    {
        ScreenEffects.Install();
        Shader.EnableKeyword("PELOR_QUALITY_MID"); // the shaders of the lower tiers, where the cost matters
        Camera eye = new SceneObject("GameCamera").AddComponent<Camera>();
        eye.ClearFlags = CameraClear.SolidColor;
        eye.AllowMultisampling = false;
        eye.Owner.AddComponent<CameraData>().PostProcessing = true;
        Volume volume = eye.Owner.AddComponent<Volume>();
        volume.SharedProfile = PackagedResources.Load<VolumeProfile>("effects/CameraEffects");
        EffectGallery.AddSun(eye);

        PlainCopy plain = volume.Profile!.Add<PlainCopy>();
        plain.On.Override(true);
        double copy = Measure(host, plain);
        Console.WriteLine($"{"plain copy", -20} {copy, 6:F1} ms");
        foreach (var (name, switchOn) in EffectGallery.Effects)
        {
            double cost = Measure(host, switchOn(volume.Profile));
            Console.WriteLine($"{name, -20} {cost, 6:F1} ms {cost / copy, 5:F1} x");
        }
    }

    /// <summary>The median of the milliseconds that the effect adds. It is off afterwards.</summary>
    private static double Measure(StageHost host, VolumeComponent effect)
    {
        double Frame(bool on)
        {
            effect.Active = on;
            long start = Stopwatch.GetTimestamp();
            host.Step();
            return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        }
        return Enumerable.Range(0, Rounds).Select(_ => Frame(true) - Frame(false)).Order().ElementAt(Rounds / 2);
    }

    private sealed class PlainCopy : PostProcessComponentBase
    {
        public readonly BoolParameter On = new(false);

        public override EPostProcessRenderQueue GetRenderQueue() => EPostProcessRenderQueue.BeforePostProcess;

        public override bool IsActive() => On;

        public override bool NeedSwapBuffer() => true;

        public override bool Render(RenderParams param, CameraView view)
        {
            param.cmd.Blit(param.src, param.dst);
            return true;
        }
    }
}
