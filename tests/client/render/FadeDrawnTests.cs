using OrxPostProcess;
using PostProcessingX;
using Stage;
using Stage.Graphics;
using StageStandardAssets.ImageEffects;

namespace Client.Tests;

/// <summary>
/// Effects and model fades from their first frame to their last, at several frame rates and with a second camera on the
/// screen. None may begin or end with a jump, and the picture must return.
/// </summary>
public class FadeDrawnTests() : EffectTest((160, 90))
{
    private static readonly float[] Light =
    [
        .. Enumerable.Range(0, 256).Select(value => Maths.SrgbToLinear(value / 255f)),
    ];

    /// <summary>The light by which a fade may change at once, since blurs move by whole pixels.</summary>
    private const float Visible = 0.008f;

    /// <summary>The length of a fade. It is shorter at high rates, which take more frames.</summary>
    private float seconds;

    /// <summary>Starts an effect in the middle of a frame, as scripts do.</summary>
    private sealed class Script : ScriptComponent
    {
        public Action? Next;

        protected override void EachFrame()
        {
            Next?.Invoke();
            Next = null;
        }
    }

    private static PostProcessingXController Effects => PostProcessingXController.Instance;

    [Theory]
    [InlineData(10)]
    [InlineData(30)]
    [InlineData(144)]
    public void Nothing_begins_or_ends_with_a_jump(int rate)
    {
        Host.Clock.Step = 1f / rate;
        seconds = rate switch
        {
            10 => 0.5f,
            30 => 0.3f,
            _ => 0.1f,
        };
        MeshRenderer model = BuildScene();
        AddSmallCamera();
        Script script = new SceneObject("Script").AddComponent<Script>();
        Effects.Enable(Eye, EImageEffectType.Bloom); // the first call only prepares the camera
        Frames(2);
        List<string> jumps = [];
        foreach (var (name, start) in Fades(model))
        {
            Color32[] before = Shot().GetPixels32();
            script.Next = start;
            List<float> changes = [0f];
            Color32[] last = before;
            for (int frame = 0; frame < (2f * seconds + 0.1f) * rate + 5; frame++)
            {
                Color32[] now = Shot().GetPixels32();
                changes.Add(Difference(last, now));
                last = now;
            }
            changes.Add(0f);
            if (!changes.Exists(change => change > 0f))
                jumps.Add($"{name} does not show");
            for (int i = 1; i < changes.Count - 1; i++)
                if (changes[i] > Visible + 2f * MathF.Max(changes[i - 1], changes[i + 1]))
                    jumps.Add($"{name} jumps in frame {i}: {changes[i - 1]:f4} {changes[i]:f4} {changes[i + 1]:f4}");
            if (Difference(before, last) > 0f)
                jumps.Add($"{name} leaves {Difference(before, last):f4}");
        }
        if (jumps.Count > 0)
            Assert.Fail(string.Join("\n", jumps));
    }

    private IEnumerable<(string Name, Action Start)> Fades(MeshRenderer model)
    {
        SceneObject proxies = new("Proxies");
        SimpleBlur blur = proxies.AddComponent<SimpleBlur>();
        (blur.AnimationDuration, blur.StandingTime, blur.Enabled) = (seconds, 0.1f, false);
        yield return ("blur", () => blur.ShowHide(null));

        WaterWaveEffect water = proxies.AddComponent<WaterWaveEffect>();
        (water.AnimationDuration, water.Enabled) = (seconds, false);
        yield return ("water", () => water.ShowHide(null));

        yield return (
            "decal",
            () =>
                Effects.Enable(Eye, EImageEffectType.DecalFade, "DissolveNoise", Color.Red, seconds, 0f, seconds, true)
        );
        yield return (
            "flow",
            () =>
                Effects.Enable(
                    Eye,
                    EImageEffectType.ScreenFlowX,
                    new Vector3(seconds, 0f, seconds),
                    1f,
                    1f,
                    Color.Red,
                    Color.Blue,
                    Color.White,
                    0.5f,
                    1f
                )
        );
        RenderCrossFadeController fade = model.Owner.AddComponent<RenderCrossFadeController>();
        yield return ("model", () => fade.StartRenderFade(seconds, false, () => fade.StartRenderFade(seconds, true)));
        foreach (var (name, set) in Swelling())
            yield return (
                name,
                () =>
                    Tweening
                        .Tweens.To(value => set(value), 0f, 1f, seconds)
                        .SetLoops(2, Tweening.LoopType.Yoyo)
                        .OnComplete(() => set(0f))
            );
    }

    private IEnumerable<(string, Action<float>)> Swelling()
    {
        yield return (
            "radial",
            value => Effects.Enable(Eye, EImageEffectType.RadialBlurX, value * 0.2f, new Vector2(0.5f, 0.5f), true)
        );
        yield return ("directional", value => Effects.Enable(Eye, EImageEffectType.DirectionalBlurX, value * 3f, 1f));
        yield return ("lens", value => Effects.Enable(Eye, EImageEffectType.LensDistortionBlurX, value));
        yield return ("vignette", value => Effects.Enable(Eye, EImageEffectType.VignetteX, value * 0.5f));
        yield return ("depth", value => Effects.Enable(Eye, EImageEffectType.FastDepthOfFieldX, value));
        yield return ("layered", value => On<Blurs>().strength.Override(value));
        yield return ("transition", value => On<ScreenTransition>().strength.Override(value));
        yield return ("eye", value => On<OpenEye>().strength.Override(value));
        yield return ("sand", value => Effects.Enable(Eye, EImageEffectType.SandStorm, value));
    }

    /// <summary>Checks that blurs soften, and a model that is lit evenly.</summary>
    private static MeshRenderer BuildScene()
    {
        Camera.Main!.BackgroundColor = Color.Gray;
        for (int x = -2; x <= 2; x++)
            Card(new(x * 2, 0, 6), 1, 3, new(0.5f + 0.2f * x, 0.5f, 0.7f));
        new SceneObject("Sun").AddComponent<Light>().Type = LightType.Directional;
        MeshRenderer model = Card(new(0.3f, 0.2f, 4), 1.4f, 1.4f, Color.White);
        model.SharedMaterials = [new(Shader.Find("Stage/Lit")!)];
        return model;
    }

    /// <summary>The mean change of a pixel's light, from 0 to 1.</summary>
    private static float Difference(Color32[] a, Color32[] b)
    {
        float sum = 0f;
        for (int i = 0; i < a.Length; i++)
            sum += Change(a[i].R, b[i].R) + Change(a[i].G, b[i].G) + Change(a[i].B, b[i].B);
        return sum / (a.Length * 3f);

        static float Change(byte before, byte after) => MathF.Abs(Light[after] - Light[before]);
    }
}
