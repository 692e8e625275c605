using Stage.Graphics;
using Stage.UI;

/// <summary>
/// Fits a particle effect into a view: it scales the particles of all systems below it, sets their sorting order, and
/// can clip them by the stencil masks above it. Every change restarts the effect.
/// </summary>
public class UIEffectScale : ScriptComponent
{
    /// <summary>One particle system, and what it was like before it was scaled and masked.</summary>
    public class ScaleInfo
    {
        public ParticleSystem? ps;
        public Renderer? renderer;
        public SceneMaterial? originalMaterial;

        /// <summary>The variant that is held from the shared stencil cache, or null.</summary>
        public SceneMaterial? stencilMaterial;

        /// <summary>The system's original start size multiplier.</summary>
        public float mOriginalScale = 1f;

        /// <summary>The material from which <see cref="stencilMaterial"/> was made.</summary>
        internal SceneMaterial? baseMaterial;
    }

    private float mOldSize = 1f;
    private ScaleInfo[] mScaleInfoArray = [];
    private bool maskable;

    /// <summary>The sorting order for the renderers. A negative value leaves theirs unchanged.</summary>
    public int order = -1;

    /// <summary>The factor for the size of the particles. A new value is applied in the next frame.</summary>
    public float Scale { get; set; } = 1f;

    /// <summary>Whether a refresh is pending.</summary>
    [NotAuthored]
    public bool Dirty { get; set; } = true;

    public bool Maskable
    {
        get => maskable;
        set
        {
            Dirty |= maskable != value;
            maskable = value;
        }
    }

    protected override void WhenStarted()
    {
        mScaleInfoArray = [.. GetComponentsInChildren<ParticleSystem>(true).Select(Record)];
        Dirty = true; // an earlier ForceUpdate had no systems to act on
        SetSacle();
    }

    internal static ScaleInfo Record(ParticleSystem system)
    {
        Renderer renderer = system.GetComponent<ParticleRenderer>()!;
        return new()
        {
            ps = system,
            renderer = renderer,
            originalMaterial = renderer.SharedMaterial,
            mOriginalScale = system.Main.SizeMultiplier,
        };
    }

    // Disabling undoes the scale and the clipping, so a reopened view must apply them again.
    protected override void WhenEnabled() => Dirty = true;

    protected override void WhenDisabled()
    {
        foreach (ScaleInfo info in mScaleInfoArray)
        {
            if (info.ps != null)
                info.ps.Main.SizeMultiplier = info.mOriginalScale;
            if (info.renderer != null)
                info.renderer.SharedMaterial = info.originalMaterial;
            StencilMaterials.Release(info.stencilMaterial);
            info.stencilMaterial = null;
        }
    }

    protected override void EachFrame() => ForceUpdate();

    /// <summary>Applies pending changes now instead of in the next frame.</summary>
    public void ForceUpdate()
    {
        if (!Dirty && Scale == mOldSize)
            return;
        mOldSize = Scale;
        Dirty = false;
        SetSacle();
        if (order >= 0)
            SetSortingOrder(order);
        int stencilDepth = maskable ? Mask.DepthOf(Node) : 0;
        foreach (ScaleInfo info in mScaleInfoArray)
            if (info.ps != null && info.renderer != null && (info.ps.Emission.Enabled || stencilDepth == 0))
                ApplyStencil(info, stencilDepth);
    }

    /// <summary>Applies the scale and restarts every system.</summary>
    public void SetSacle()
    {
        foreach (ScaleInfo info in mScaleInfoArray)
        {
            if (info.ps == null)
                continue;
            info.ps.Clear();
            info.ps.Main.SizeMultiplier = info.mOriginalScale * Scale;
            info.ps.Play();
        }
    }

    public void SetSortingOrder(int order)
    {
        this.order = order;
        foreach (ScaleInfo info in mScaleInfoArray)
            if (info.renderer != null)
                info.renderer.SortingOrder = order;
    }

    private static void ApplyStencil(ScaleInfo info, int depth)
    {
        SceneMaterial? previous = info.stencilMaterial;
        // Other code can have replaced the material since the last refresh.
        if (previous == null || info.renderer!.SharedMaterial != previous)
            info.baseMaterial = info.renderer!.SharedMaterial;
        int id = (1 << depth) - 1;
        info.stencilMaterial =
            depth > 0
                ? StencilMaterials.Add(info.baseMaterial, new(id, Comparison.Equal, StencilAction.Keep, id, 0))
                : null;
        info.renderer.SharedMaterial = depth > 0 ? info.stencilMaterial : info.baseMaterial;
        StencilMaterials.Release(previous);
    }
}
