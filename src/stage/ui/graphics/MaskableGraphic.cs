using Stage.Events;

namespace Stage.UI;

/// <summary>A graphic that can be clipped by masks on its ancestors.</summary>
public abstract class MaskableGraphic : Graphic, IMaterialModifier
{
    private bool maskable = true;
    private SceneMaterial? stencilVariant;
    private int stencilDepth = -1;

    /// <summary>
    /// Raised with true when a rectangle mask culls the graphic, and with false when it is visible again.
    /// </summary>
    [NotAuthored]
    public StageEvent<bool> OnCullStateChanged { get; set; } = new();

    /// <summary>Whether masks on ancestors clip this graphic.</summary>
    public bool Maskable
    {
        get => maskable;
        set
        {
            if (maskable == value)
                return;
            maskable = value;
            RecalculateClipping();
            RecalculateMasking();
        }
    }

    /// <summary>True if this graphic is the shape of a mask, and so is not clipped by that mask.</summary>
    [NotAuthored]
    public bool IsMaskingGraphic { get; set; }

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        RecalculateClipping();
        RecalculateMasking();
        TellMask();
    }

    private void TellMask()
    {
        if (Owner.TryGetComponent(out Mask? mask))
            mask.WhenShapeChanged();
    }

    protected override void WhenDisabled()
    {
        base.WhenDisabled();
        StencilMaterials.Release(stencilVariant);
        stencilVariant = null;
        Renderer.Clip = null;
        TellMask();
    }

    protected internal override void WhenParentChanged()
    {
        base.WhenParentChanged();
        if (IsActive())
        {
            RecalculateClipping();
            RecalculateMasking();
        }
    }

    protected internal override void WhenCanvasChanged()
    {
        RecalculateClipping();
        RecalculateMasking();
    }

    /// <summary>Recomputes the stencil depth before the next draw.</summary>
    public virtual void RecalculateMasking()
    {
        stencilDepth = -1;
        SetMaterialDirty();
    }

    public virtual void RecalculateClipping()
    {
        if (IsActive())
            StageHost.Current.Ui.OrderChanged();
    }

    public virtual SceneMaterial? GetModifiedMaterial(SceneMaterial? baseMaterial)
    {
        if (stencilDepth < 0)
            stencilDepth = maskable ? Mask.DepthOf(Node) : 0;
        if (stencilDepth == 0 || IsMaskingGraphic)
        {
            StencilMaterials.Release(stencilVariant);
            stencilVariant = null;
            return baseMaterial;
        }
        int id = (1 << stencilDepth) - 1;
        SceneMaterial? next = StencilMaterials.Add(
            baseMaterial,
            new(id, Graphics.Comparison.Equal, Graphics.StencilAction.Keep, id, 0)
        );
        StencilMaterials.Release(stencilVariant);
        return stencilVariant = next;
    }

    /// <summary>Returns the rectangle that this graphic is clipped to below a mask with the given opening.</summary>
    internal virtual Rect ClipWithin(Rect opening) => opening;

    /// <summary>Sets the clip rectangle, and culls the graphic if it is entirely outside.</summary>
    internal void SetClip(Rect? clip, Rect own)
    {
        Renderer.Clip = clip;
        bool cull = clip is { } rect && (rect.Width <= 0f || rect.Height <= 0f || !rect.Overlaps(own));
        if (Renderer.IsOutsideMask == cull)
            return;
        Renderer.IsOutsideMask = cull;
        OnCullStateChanged.Invoke(cull);
        if (!cull)
            StageHost.Current.Ui.RegisterForRebuild(this); // what changed while it was outside
    }
}
