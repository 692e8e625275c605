using Stage.Graphics;
using Stage.UIEvents;

namespace Stage.UI;

/// <summary>
/// Clips its descendants to the shape of its graphic, using the stencil buffer. Up to eight masks can be nested.
/// </summary>
[Requires(typeof(RectNode))]
public partial class Mask : UIBehaviour, IMaterialModifier, IRaycastFilter
{
    private bool showMaskGraphic = true;
    private SceneMaterial? marking;

    /// <summary>The marking material without colour output.</summary>
    private SceneMaterial? invisibleMarking;

    /// <summary>Whether the graphic that defines the shape is also drawn.</summary>
    public bool ShowMaskGraphic
    {
        get => showMaskGraphic;
        set
        {
            if (showMaskGraphic == value)
                return;
            showMaskGraphic = value;
            if (Graphic is var g && g != null)
                g.SetMaterialDirty();
        }
    }

    public Graphic? Graphic => GetComponent<Graphic>();

    /// <summary>Whether the mask clips. Without an active graphic it has no shape, and lets everything show.</summary>
    private bool Clips => IsActive() && Graphic is var shape && shape != null && shape.IsActive();
    private bool wasClipping;
    internal SceneMaterial? ClearingMaterial { get; private set; }

    /// <summary>Returns the number of stencil masks on the node's ancestors, up to its sorting canvas.</summary>
    public static int DepthOf(SceneNode node)
    {
        int depth = 0;
        if (EndsMasks(node))
            return 0;
        for (SceneNode? above = node.Parent; above != null; above = above.Parent)
        {
            if (above.Owner.TryGetComponent(out Mask? mask) && mask.Clips)
                depth++;
            if (EndsMasks(above))
                break;
        }
        return Math.Min(depth, 8);
    }

    private static bool EndsMasks(SceneNode node) =>
        node.Owner.GetComponent<Canvas>() is var canvas
        && canvas != null
        && canvas.Enabled
        && (canvas.OverrideSorting || canvas.IsRootCanvas);

    protected override void WhenEnabled()
    {
        StageHost.Current.Ui.OrderChanged();
        NotifyGraphics(true);
    }

    protected override void WhenDisabled()
    {
        StageHost.Current.Ui.OrderChanged();
        NotifyGraphics(false);
        StencilMaterials.Release(marking);
        StencilMaterials.Release(ClearingMaterial);
        StencilMaterials.Release(invisibleMarking);
        marking = invisibleMarking = ClearingMaterial = null;
    }

    /// <summary>Called when a graphic on this object was switched on or off.</summary>
    internal void WhenShapeChanged()
    {
        if (IsActive() && Clips != wasClipping)
            NotifyGraphics(true);
    }

    private void NotifyGraphics(bool on)
    {
        wasClipping = Clips;
        if (Graphic is MaskableGraphic own && own != null)
            own.IsMaskingGraphic = on;
        foreach (MaskableGraphic below in GetComponentsInChildren<MaskableGraphic>())
            below.RecalculateMasking();
    }

    public virtual bool IsRaycastLocationValid(Vector2 screenPoint, Camera? eventCamera) =>
        !Clips || RectNodeUtility.RectangleContainsScreenPoint(RectNode!, screenPoint, eventCamera);

    /// <summary>Returns a material that writes this mask's stencil bit inside the area of the outer masks.</summary>
    public virtual SceneMaterial? GetModifiedMaterial(SceneMaterial? baseMaterial)
    {
        if (!IsActive())
            return baseMaterial;
        int depth = DepthOf(Node);
        if (depth >= 8)
        {
            DebugLog.Warn($"{Name}: more than eight masks are nested.");
            return baseMaterial;
        }
        int above = (1 << depth) - 1;
        int own = 1 << depth;
        Comparison compare = depth == 0 ? Comparison.Always : Comparison.Equal;
        StencilState mark = new(above | own, compare, StencilAction.Replace, above, own);
        SceneMaterial? next = StencilMaterials.Add(baseMaterial, mark, showMaskGraphic ? 15 : 0);
        SceneMaterial? invisible = StencilMaterials.Add(baseMaterial, mark, 0);
        SceneMaterial? clear = StencilMaterials.Add(
            baseMaterial,
            new(above, Comparison.Always, StencilAction.Replace, above, own),
            0
        );
        StencilMaterials.Release(marking);
        StencilMaterials.Release(ClearingMaterial);
        StencilMaterials.Release(invisibleMarking);
        invisibleMarking = invisible;
        ClearingMaterial = clear;
        return marking = next;
    }
}
