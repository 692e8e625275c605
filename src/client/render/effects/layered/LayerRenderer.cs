using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>
/// Draws a blur pyramid. Each layer blurs the one above within its band of radii, leaves the rest of the radius to the
/// next, smaller layer, and combines that layer's result with its own.
/// </summary>
internal abstract class LayerRenderer
{
    /// <summary>The sub-pass number of the draw that combines a layer with the next one.</summary>
    protected const int Combine = -1;

    protected static readonly int BlurR = Shader.PropertyToId("_BlurR");

    /// <summary>The property under which shaders find the result of the layer below.</summary>
    protected readonly int m_blurTexShaderId;
    protected readonly LayerDef[] m_LayerDefs;
    private readonly int m_minGauss1Layer;
    private readonly int m_minGauss2Layer;
    private readonly string sample;
    private readonly int[] layerTargets;
    private readonly int[] pingPongTargets;
    private readonly int[] combineTargets;

    /// <param name="layers">Row 0 only serves as the row before layer 1.</param>
    protected LayerRenderer(
        string sample,
        string blurTexNameBase,
        LayerDef[] layers,
        int minGauss1Layer,
        int minGauss2Layer
    )
    {
        this.sample = sample;
        m_blurTexShaderId = Shader.PropertyToId(blurTexNameBase);
        m_LayerDefs = layers;
        m_minGauss1Layer = minGauss1Layer;
        m_minGauss2Layer = minGauss2Layer;
        layerTargets = BlurPyramid.TargetIds(blurTexNameBase, layers.Length);
        pingPongTargets = BlurPyramid.TargetIds(blurTexNameBase + "A", layers.Length);
        combineTargets = BlurPyramid.TargetIds(blurTexNameBase + "B", layers.Length);
    }

    /// <summary>What stays the same for all layers of one blur.</summary>
    protected readonly record struct Job(RenderParams Param, SceneMaterial Material, float Radius)
    {
        public CommandBuffer Cmd => Param.cmd;
    }

    /// <summary>How one layer blurs. LastMax is the radius that the layers above have reached.</summary>
    protected readonly record struct LayerInfo(int Layer, int Kind, bool NeedsNext, float LastMax);

    /// <summary>The bands of radii over which the kernel grows, and over which a sample gains its weight.</summary>
    protected readonly record struct Weights(
        float BlurMin,
        float BlurMax,
        float WeightMin,
        float WeightMax,
        float BlurR
    );

    /// <summary>Returns false if the library or the material is missing.</summary>
    public bool Render(in RenderParams param, Blurs settings)
    {
        SceneMaterial? material = param.lib is OrxPostProcessDataLibrary library ? MaterialIn(library) : null;
        if (material == null)
            return false;
        float radius = CalculateMaxRadius(settings.strength, settings.maxRadius, param.descriptor.Height);
        using ProfilingScope scope = new(param.cmd, sample);
        Draw(new(param, material, radius), settings);
        return true;
    }

    protected abstract SceneMaterial? MaterialIn(OrxPostProcessDataLibrary library);

    /// <summary>Sets the values of this kind of blur and calls <see cref="RenderPyramid"/>.</summary>
    protected abstract void Draw(Job job, Blurs settings);

    protected virtual int GetLayerPassCount(LayerInfo info) => info.Kind == 0 ? 1 : 2;

    /// <summary>Returns other weights for a sub-pass, or null to keep the last ones.</summary>
    protected virtual Weights? UpdateBlurAndWeights(LayerInfo info, int subPass, Weights last) => null;

    protected abstract int GetBlurMtrPass(LayerInfo info, int subPass);

    /// <summary>If false, the next layer's result simply replaces this layer's.</summary>
    protected virtual bool CheckNeedCombine(int layer) => m_LayerDefs[layer + 1].halfSize;

    /// <summary>
    /// If true, the combine pass blends onto the layer. Otherwise it reads the layer and writes another target.
    /// </summary>
    protected abstract bool CanCombineReuseRT { get; }

    protected abstract int CombineMtrPass { get; }

    /// <summary>Draws all layers, then the final pass from the source into the destination.</summary>
    protected void RenderPyramid(Job job, int finalPass, float finalBlurR = 0f)
    {
        TargetDescriptor frame = job.Param.descriptor;
        int blurred = RenderBlurLayer(job, job.Param.src, 1, frame.Width / 2, frame.Height / 2);
        job.Cmd.SetGlobalTexture(m_blurTexShaderId, blurred);
        job.Cmd.SetGlobalVector(BlurPyramid.CoCParamsUp, BlurPyramid.FinalBlend(job.Radius, m_LayerDefs[0].blendMax));
        job.Cmd.SetGlobalFloat(BlurR, finalBlurR);
        job.Cmd.Blit(job.Param.src, job.Param.dst, job.Material, finalPass);
        job.Cmd.ReleaseTemporary(blurred);
    }

    private float CalculateMaxRadius(float strength, float maxRadius, int height) =>
        BlurPyramid.Radius(strength, maxRadius, height, m_LayerDefs[^1].max2);

    private LayerInfo CalculateRenderLayerInfo(int layer, float radius, bool canGoOn)
    {
        LayerDef row = m_LayerDefs[layer];
        LayerDef above = m_LayerDefs[layer - 1];
        float lastMax = above.r1ToNextLayer ? above.max1 : above.max;
        float reach =
            layer < m_minGauss1Layer ? row.max * 1.05f + 0.2f
            : layer < m_minGauss2Layer ? row.max1
            : row.max2;
        bool needsNext = canGoOn && layer + 1 < m_LayerDefs.Length && reach < radius;
        int kind =
            layer < m_minGauss1Layer ? 0
            : needsNext ? (row.r1ToNextLayer ? 1 : 0)
            : layer < m_minGauss2Layer ? (radius > row.max ? 1 : 0)
            : (radius > row.max1 ? 2 : 1);
        return new(layer, kind, needsNext, lastMax);
    }

    /// <summary>Returns the id of the temporary target that holds the layer's result. The caller releases it.</summary>
    private int RenderBlurLayer(Job job, int source, int layer, int width, int height)
    {
        LayerInfo info = CalculateRenderLayerInfo(layer, job.Radius, width > 4 && height > 4);
        var (result, weights) = Blur(job, source, info, width, height);
        if (!info.NeedsNext)
            return result;

        var (nextWidth, nextHeight) = GetNextLayerSize(layer, width, height);
        int next = RenderBlurLayer(job, result, layer + 1, nextWidth, nextHeight);
        if (!CheckNeedCombine(layer))
        {
            job.Cmd.ReleaseTemporary(result);
            return next;
        }

        LayerDef row = m_LayerDefs[layer];
        float slope = 1f / (row.blendMax - row.blendMin);
        SetCocAndBlurParam(job, UpdateBlurAndWeights(info, Combine, weights) ?? weights);
        job.Cmd.SetGlobalVector(BlurPyramid.CoCParamsUp, new(slope * job.Radius, -row.blendMin * slope, 1, 0));
        job.Cmd.SetGlobalTexture(m_blurTexShaderId, next);
        if (CanCombineReuseRT)
            job.Cmd.Blit(default, result, job.Material, CombineMtrPass);
        else
        {
            int combined = Take(job, combineTargets[layer], width, height);
            job.Cmd.Blit(result, combined, job.Material, CombineMtrPass);
            job.Cmd.ReleaseTemporary(result);
            result = combined;
        }
        job.Cmd.ReleaseTemporary(next);
        return result;
    }

    /// <summary>Runs the layer's own sub-passes. Returns their result and the weights of the last one.</summary>
    private (int Result, Weights Weights) Blur(Job job, int source, LayerInfo info, int width, int height)
    {
        LayerDef row = m_LayerDefs[info.Layer];
        float max = row.GetMax(info.Kind);
        float weightMax = BlurPyramid.FullWeightRadius(job.Radius, info.LastMax, max);
        Weights weights = new(row.min, max, info.LastMax, weightMax, row.GetBlurR(info.Kind));
        int passes = GetLayerPassCount(info);
        int target = Take(job, layerTargets[info.Layer], width, height);
        int spare = pingPongTargets[info.Layer];
        if (passes > 1)
            Take(job, spare, width, height);
        for (int subPass = 0; subPass < passes; subPass++)
        {
            if (subPass > 0)
            {
                source = target;
                (target, spare) = (spare, target);
            }
            weights = UpdateBlurAndWeights(info, subPass, weights) ?? weights;
            SetCocAndBlurParam(job, weights);
            job.Cmd.Blit(source, target, job.Material, GetBlurMtrPass(info, subPass));
        }
        if (passes > 1)
            job.Cmd.ReleaseTemporary(spare);
        return (target, weights);
    }

    private (int Width, int Height) GetNextLayerSize(int layer, int width, int height) =>
        m_LayerDefs[layer + 1].halfSize ? ((width + 1) / 2, (height + 1) / 2) : (width, height);

    private static int Take(Job job, int id, int width, int height)
    {
        job.Cmd.GetTemporary(id, width, height, 0, job.Param.descriptor.Format);
        return id;
    }

    private static void SetCocAndBlurParam(Job job, Weights weights)
    {
        job.Cmd.SetGlobalVector(BlurPyramid.CoCParams, CalculateCocParam(job.Radius, weights));
        job.Cmd.SetGlobalFloat(BlurR, weights.BlurR);
    }

    private static Vector4 CalculateCocParam(float radius, Weights weights)
    {
        float weightSlope = 1f / MathF.Max(1f, weights.WeightMax - weights.WeightMin);
        float blurSlope = 1f / MathF.Max(1f, weights.BlurMax - weights.BlurMin);
        return new(
            radius * weightSlope,
            -weights.WeightMin * weightSlope,
            radius * blurSlope,
            -weights.BlurMin * blurSlope
        );
    }
}
