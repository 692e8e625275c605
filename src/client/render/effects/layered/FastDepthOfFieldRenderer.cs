/*
 * Blurs the frame more the farther a pixel lies from the camera, in one recursive walk down a
 * pyramid of half-size layers. Render writes each pixel's circle of confusion as a share of the
 * largest radius. RenderBlurLayer then draws layer 1 and, through BlendWithNext, smaller ones
 * until ModeOf finds a row that reaches the radius. On the way back, each layer mixes the next
 * one's result with its own. The draws share global shader properties, so each depends on the
 * values set just before it.
 */
using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>
/// Draws the fast depth of field: the circle of confusion (CoC) from the depth texture, then a pyramid of layers that
/// each cover a band of radii, blended back up over the sharp frame.
/// </summary>
public sealed class FastDepthOfFieldRenderer() : ScreenEffectStep("Hidden/Effects/FastDepthOfField")
{
    private const int MinGauss1Layer = 2;
    private const int MinGauss2Layer = 3;
    private const int CoCPass = 0;
    private const int BlendPass = 12;
    private const int CompositePass = 13;

    /// <summary>
    /// Row 0 is never drawn: it gives layer 1 a previous max of 0. The last max2 caps the radius in
    /// Render, so the last layer can cover whatever is left.
    /// </summary>
    private static readonly LayerDef[] s_LayerDefs =
    [
        new(0, 0, 0, 0),
        new(1, 3, 9, 17),
        new(4, 8, 20, 36),
        new(9, 17, 41, 73),
        new(19, 35, 83, 147),
        new(39, 71, 167, 295),
    ];

    private static readonly int CoCTex = Shader.PropertyToId("_CoCTex");
    private static readonly int DepthOfFieldTex = Shader.PropertyToId("_DepthOfFieldTex");
    private static readonly int DepthTex = Shader.PropertyToId("_DepthTex");
    private static readonly int CameraDepthTexture = Shader.PropertyToId("_CameraDepthTexture");
    /// <summary>
    /// Static fields initialise in textual order, so these arrays must stay below s_LayerDefs,
    /// whose length they read.
    /// </summary>
    private static readonly int[] CoCTargets = BlurPyramid.TargetIds("_CoCTex", s_LayerDefs.Length);
    private static readonly int[] ColorTargets = BlurPyramid.TargetIds("_DofTex", s_LayerDefs.Length);
    private static readonly int[] GaussTargets = BlurPyramid.TargetIds("_DofTexA", s_LayerDefs.Length);
    private static readonly int[] BlendTargets = BlurPyramid.TargetIds("_DofTexB", s_LayerDefs.Length);

    /// <summary>In pixels of the full frame: the radius from downsampling alone, then what each mode reaches.</summary>
    private readonly record struct LayerDef(int min, int max, int max1, int max2);

    /// <summary>What stays the same for all layers.</summary>
    private readonly record struct Job(CommandBuffer Cmd, SceneMaterial Material, TextureFormat Format, float Radius);

    private enum Mode
    {
        /// <summary>Downsamples, and leaves the rest of the radius to the next layer.</summary>
        HandOn,
        /// <summary>
        /// Takes one draw and writes no CoC target, since no later draw would read it.
        /// </summary>
        Plain,
        /// <summary>
        /// Takes two draws, the second of which reads the CoC that the first wrote. The reach is
        /// max1, and max2 for Gauss2.
        /// </summary>
        Gauss1,
        Gauss2,
    }

    public override PostProcessSlot Slot => PostProcessSlot.FastDepthOfField;
    public override bool IsActive => Settings.IsActive();
    public override bool ReadsDepth => true;

    private static FastDepthOfField Settings => StageHost.Current.Graphics.Volumes.Get<FastDepthOfField>();

    public override bool Render(RenderParams param, CameraView view) =>
        view.Camera.Kind != CameraKind.SceneView && Render(param, Settings);

    /// <summary>Returns false if the shader is missing.</summary>
    public bool Render(in RenderParams param, FastDepthOfField settings)
    {
        SceneMaterial? material = Material;
        if (material == null)
            return false;
        CommandBuffer cmd = param.cmd;
        var (width, height, format, _) = param.descriptor;
        float radius = BlurPyramid.Radius(settings.strength, settings.maxRadius, height, s_LayerDefs[^1].max2);
        using ProfilingScope scope = new(cmd, "FastDepthOfField");

        // The share is distance * slope - start * slope. From 10 to 50 the slope is 0.025, so a
        // distance of 30 gives 0.75 - 0.25 = 0.5. The lower limit of 1 prevents a zero or negative
        // divisor when end is not beyond start.
        float slope = 1f / MathF.Max(1f, settings.end - settings.start);
        cmd.GetTemporary(
            CoCTargets[0],
            width,
            height,
            0,
            BlurPyramid.SelectFormat(TextureFormat.R16F, TextureFormat.Rgba16F)
        );
        cmd.EnableKeyword("_USE_DEFAULT_DEPTH_TEX");
        cmd.SetGlobalVector(BlurPyramid.CoCParams, new(slope, -settings.start * slope, 0, 0));
        cmd.SetGlobalTexture(DepthTex, CameraDepthTexture);
        cmd.Blit(default, CoCTargets[0], material, CoCPass);

        int blurred = RenderBlurLayer(new(cmd, material, format, radius), param.src, 1, width / 2, height / 2);
        // The layers have left their own textures in these globals, so the full-size CoC must be
        // bound again before the composite.
        cmd.SetGlobalTexture(DepthOfFieldTex, blurred);
        cmd.SetGlobalTexture(CoCTex, CoCTargets[0]);
        // The blur takes over fully at 3 pixels, or at the largest radius if that is smaller. With
        // a radius of 60 the factor is 20, so a CoC of 0.05 is enough.
        cmd.SetGlobalVector(BlurPyramid.CoCParamsUp, BlurPyramid.FinalBlend(radius, s_LayerDefs[1].max));
        cmd.Blit(param.src, param.dst, material, CompositePass);
        cmd.ReleaseTemporary(blurred);
        cmd.ReleaseTemporary(CoCTargets[0]);
        return true;
    }

    /// <summary>Returns the id of the temporary target that holds the layer's result. The caller releases it.</summary>
    private static int RenderBlurLayer(Job job, int source, int layer, int width, int height)
    {
        CommandBuffer cmd = job.Cmd;
        Mode mode = ModeOf(layer, job.Radius);
        Vector4 parameters = CoCParameters(layer, mode, job.Radius);
        int color = ColorTargets[layer];
        cmd.GetTemporary(color, width, height, 0, job.Format);
        cmd.SetGlobalVector(BlurPyramid.CoCParams, parameters);
        // The layer above wrote this CoC; layer 1 reads the full-size one.
        cmd.SetGlobalTexture(CoCTex, CoCTargets[layer - 1]);
        if (mode == Mode.Plain)
        {
            cmd.Blit(source, color, job.Material, layer < 2 ? 2 : 3);
            return color;
        }

        int coc = CoCTargets[layer];
        cmd.GetTemporary(coc, width, height, 0, BlurPyramid.SelectFormat(TextureFormat.Rg16F, TextureFormat.Rgba16F));
        // One draw fills both targets, which is why the settings demand two render targets. The
        // default destination below keeps this binding.
        cmd.SetRenderTarget(color, coc);
        cmd.Blit(
            source,
            default,
            job.Material,
            mode == Mode.Gauss2 ? 10
                : mode == Mode.Gauss1 ? 7
                : layer < 2 ? 1
                : 4
        );
        int result;
        if (mode == Mode.HandOn)
            result = BlendWithNext(job, layer, width, height, parameters);
        else
        {
            result = GaussTargets[layer];
            cmd.GetTemporary(result, width, height, 0, job.Format);
            cmd.SetGlobalTexture(CoCTex, coc);
            cmd.Blit(color, result, job.Material, mode == Mode.Gauss1 ? 6 : 9);
        }
        // The blend and the second Gauss draw read these two, so they are released only now. The
        // result has its own id and outlives them.
        cmd.ReleaseTemporary(color);
        cmd.ReleaseTemporary(coc);
        return result;
    }

    private static int BlendWithNext(Job job, int layer, int width, int height, Vector4 parameters)
    {
        CommandBuffer cmd = job.Cmd;
        int next = RenderBlurLayer(job, ColorTargets[layer], layer + 1, width / 2, height / 2);
        float from = s_LayerDefs[layer].max;
        float band = s_LayerDefs[layer + 1].max - from;
        cmd.GetTemporary(BlendTargets[layer], width, height, 0, job.Format);
        cmd.SetGlobalTexture(DepthOfFieldTex, next);
        cmd.SetGlobalTexture(CoCTex, CoCTargets[layer]);
        // The recursive call has overwritten the shared parameters, so this layer's own are set
        // again.
        cmd.SetGlobalVector(BlurPyramid.CoCParams, parameters);
        // Maps the CoC to the next layer's share. At layer 1 with a radius of 60, from is 3 and
        // band is 5, which gives 12 and -0.6: a blur of 3 pixels (CoC 0.05) yields 0, one of 8
        // pixels yields 1.
        cmd.SetGlobalVector(BlurPyramid.CoCParamsUp, new(job.Radius / band, -from / band, 1, 0));
        cmd.Blit(ColorTargets[layer], BlendTargets[layer], job.Material, BlendPass);
        cmd.ReleaseTemporary(next);
        return BlendTargets[layer];
    }

    /// <summary>
    /// Hands on while the layer's widest kernel falls short, then takes the narrowest mode that
    /// suffices. A radius of 60 exceeds 3.35 at layer 1 and 20 at layer 2; layer 3 reaches 73, and
    /// as 60 is above its max1 of 41, the mode is Gauss2.
    /// </summary>
    private static Mode ModeOf(int layer, float radius)
    {
        LayerDef row = s_LayerDefs[layer];
        float reach =
            layer < MinGauss1Layer ? row.max * 1.05f + 0.2f
            : layer < MinGauss2Layer ? row.max1
            : row.max2;
        if (reach < radius && layer + 1 < s_LayerDefs.Length)
            return Mode.HandOn;
        if (layer < MinGauss1Layer || radius <= row.max)
            return Mode.Plain;
        return radius <= row.max1 ? Mode.Gauss1 : Mode.Gauss2;
    }

    /// <summary>
    /// Returns scale and offset of two ramps over the CoC: the weight starts at the previous row's
    /// max, the kernel size at this row's min. For layer 3 in Gauss2 with a radius of 60, the bands
    /// are 60 - 8 = 52 and 73 - 9 = 64, so a CoC of 1 gets full weight and a kernel size of 51 /
    /// 64.
    /// </summary>
    private static Vector4 CoCParameters(int layer, Mode mode, float radius)
    {
        LayerDef row = s_LayerDefs[layer];
        float reach =
            mode == Mode.Gauss2 ? row.max2
            : mode == Mode.Gauss1 ? row.max1
            : row.max;
        float lastMax = s_LayerDefs[layer - 1].max;
        // FullWeightRadius stays above lastMax for every row, even with a tiny radius, so this
        // divisor is positive.
        float weightBand = BlurPyramid.FullWeightRadius(radius, lastMax, reach) - lastMax;
        float blurBand = reach - row.min;
        return new(radius / weightBand, -lastMax / weightBand, radius / blurBand, -row.min / blurBand);
    }
}
