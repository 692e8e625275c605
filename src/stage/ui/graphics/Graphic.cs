using Stage.Events;
using Stage.UIEvents;

namespace Stage.UI;

/// <summary>
/// The base class of everything a canvas draws. Marking it dirty is cheap: it is rebuilt once, before the frame is
/// drawn.
/// </summary>
[Requires(typeof(RectNode))]
public abstract class Graphic : UIBehaviour, ICanvasElement
{
    /// <summary>
    /// A pool of mesh builders. One graphic can trigger the rebuild of another during its own rebuild.
    /// </summary>
    [PerProcess]
    private static readonly Stack<UiMesh> Spare = new();

    private Color color = Color.White;
    private SceneMaterial? material;
    private bool meshNeedsRebuild = true;
    private bool materialNeedsRebuild = true;
    private StageAction? verticesDirty;
    private StageAction? materialDirty;
    private StageAction? layoutDirty;
    private ColorFade? fade;

    internal int Order = -1;
    internal readonly CanvasDrawing.Slot Slot = new();

    public virtual Color Color
    {
        get => color;
        set => SetMeshField(ref color, value);
    }

    /// <summary>The material. Setting null restores the default.</summary>
    public virtual SceneMaterial? Material
    {
        get => material != null ? material : DefaultMaterial;
        set
        {
            if (ReferenceEquals(material, value))
                return;
            material = value;
            SetMaterialDirty();
        }
    }

    /// <summary>Whether pointer raycasts can hit this graphic.</summary>
    public virtual bool RaycastTarget { get; set; } = true;

    /// <summary>Shrinks the hit area: left, bottom, right, top. Negative values enlarge it.</summary>
    public Vector4 RaycastPadding { get; set; }

    /// <summary>The shared default material, or null if the content lacks its shader.</summary>
    public virtual SceneMaterial? DefaultMaterial => StageHost.Current.Ui.DefaultMaterial;
    public virtual Texture? MainTexture => null;

    /// <summary>The material after all material modifiers on the object, including masks, have been applied.</summary>
    public virtual SceneMaterial? MaterialForRendering
    {
        get
        {
            SceneMaterial? result = Material;
            bool isPrimary = IsPrimary;
            foreach (Component component in Owner.ComponentList)
                if (
                    component is IMaterialModifier modifier and not Behaviour { IsActiveAndEnabled: false }
                    && (component is Graphic ? ReferenceEquals(component, this) : isPrimary)
                )
                    result = modifier.GetModifiedMaterial(result);
            return result;
        }
    }

    /// <summary>The nearest canvas above, or on the object itself.</summary>
    public Canvas? Canvas => Stage.Canvas.Above(Node);
    public UiRenderer Renderer { get; } = new();

    /// <summary>The index in the draw order of all canvases, or -1 while the graphic is not drawn.</summary>
    public int Depth => Order;

    /// <summary>
    /// True for the first graphic on its object, the only one that the object's mask and effects apply to. Further
    /// graphics are drawn on top of it, in component order.
    /// </summary>
    internal bool IsPrimary => ReferenceEquals(GetComponent<Graphic>(), this);

    /// <summary>
    /// A culled graphic normally postpones its rebuild until it is visible again. Override this if the rebuild has
    /// effects outside the graphic's rectangle.
    /// </summary>
    protected virtual bool RebuildsWhileCulled => false;

    protected override void WhenEnabled()
    {
        StageHost.Current.Ui.OrderChanged();
        SetAllDirty();
    }

    protected override void WhenDisabled()
    {
        Order = -1;
        StageHost.Current.Ui.OrderChanged();
        if (fade is not null)
            SetTint(fade.To);
        fade = null;
        LayoutRebuilder.MarkForRebuild(RectNode);
    }

    protected internal override void WhenParentChanged()
    {
        if (IsActive())
        {
            StageHost.Current.Ui.OrderChanged();
            SetAllDirty();
        }
    }

    protected override void WhenRectChanged()
    {
        SetVerticesDirty();
        SetLayoutDirty();
    }

    /// <summary>
    /// Called when the scale relative to the root canvas has stopped changing, if the mesh depends on it.
    /// </summary>
    internal virtual void WhenScaleSettled(float scale) { }

    /// <summary>Sets a field and marks the mesh dirty if the value changed.</summary>
    protected void SetMeshField<T>(ref T field, T value)
        where T : struct
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        SetVerticesDirty();
    }

    public virtual void SetAllDirty()
    {
        SetLayoutDirty();
        SetVerticesDirty();
        SetMaterialDirty();
    }

    public virtual void SetLayoutDirty()
    {
        if (!IsActive())
            return;
        LayoutRebuilder.MarkForRebuild(RectNode);
        layoutDirty?.Invoke();
    }

    public virtual void SetVerticesDirty()
    {
        if (!IsActive())
            return;
        meshNeedsRebuild = true;
        StageHost.Current.Ui.RegisterForRebuild(this);
        verticesDirty?.Invoke();
    }

    public virtual void SetMaterialDirty()
    {
        if (!IsActive())
            return;
        materialNeedsRebuild = true;
        StageHost.Current.Ui.RegisterForRebuild(this);
        materialDirty?.Invoke();
    }

    public void AddDirtyLayoutListener(StageAction listener) => layoutDirty += listener;

    public void RemoveDirtyLayoutListener(StageAction listener) => layoutDirty -= listener;

    public void AddDirtyVerticesListener(StageAction listener) => verticesDirty += listener;

    public void RemoveDirtyVerticesListener(StageAction listener) => verticesDirty -= listener;

    public void AddDirtyMaterialListener(StageAction listener) => materialDirty += listener;

    public void RemoveDirtyMaterialListener(StageAction listener) => materialDirty -= listener;

    /// <summary>Rebuilds the mesh and material if they are dirty. Acts only in the PreRender phase.</summary>
    public virtual void Rebuild(RebuildStage stage)
    {
        if (stage != RebuildStage.PreRender || Renderer.Cull && !RebuildsWhileCulled)
            return;
        if (meshNeedsRebuild)
        {
            meshNeedsRebuild = false;
            UpdateGeometry();
        }
        if (materialNeedsRebuild)
        {
            materialNeedsRebuild = false;
            UpdateMaterial();
        }
    }

    protected virtual void UpdateMaterial() => Renderer.SetMaterial(MaterialForRendering, MainTexture);

    protected virtual void UpdateGeometry()
    {
        UiMesh mesh = Spare.TryPop(out UiMesh? spare) ? spare : new();
        if (RectNode!.Rect is { Width: >= 0, Height: >= 0 })
            OnPopulateMesh(mesh);
        IReadOnlyList<Component> components = Owner.Components;
        for (int i = 0; i < components.Count; i++)
            if (components[i] is IMeshModifier modifier and not Behaviour { IsActiveAndEnabled: false } && IsPrimary)
                modifier.ModifyMesh(mesh);
        Renderer.SetMesh(mesh);
        mesh.Clear();
        Spare.Push(mesh);
    }

    /// <summary>Builds the triangles. This base fills the rectangle with the colour.</summary>
    protected virtual void OnPopulateMesh(UiMesh mesh)
    {
        Rect rect = GetPixelAdjustedRect();
        mesh.AddQuad(rect.Min, rect.Max, Color, Vector2.Zero, Vector2.One);
    }

    /// <summary>Resizes the rectangle to the natural size of the content, if it has one.</summary>
    public virtual void SetNativeSize() { }

    /// <summary>
    /// Whether a pointer may hit the graphic at this point of the screen, after all filters and groups above it.
    /// </summary>
    public virtual bool Raycast(Vector2 screenPoint, Camera? eventCamera)
    {
        if (!IsActive())
            return false;
        bool ignoreGroups = false;
        for (SceneNode? node = Node; node != null; node = node.Parent)
        {
            bool ends = false;
            foreach (Component component in node.Owner.ComponentList)
            {
                if (component is Behaviour { IsActiveAndEnabled: false })
                    continue;
                if (component is Canvas { OverrideSorting: true })
                    ends = true;
                if (component is not IRaycastFilter filter)
                    continue;
                if (component is CanvasGroup group)
                {
                    if (ignoreGroups)
                        continue;
                    ignoreGroups = group.IgnoreParentGroups;
                }
                if (!filter.IsRaycastLocationValid(screenPoint, eventCamera))
                    return false;
            }
            if (ends)
                break;
        }
        return true;
    }

    /// <summary>Moves a local point onto the middle of a screen pixel, when the canvas asks for that.</summary>
    public Vector2 PixelAdjustPoint(Vector2 point) =>
        Canvas is var canvas && canvas != null && canvas.IsPixelPerfect
            ? RectNodeUtility.PixelAdjustPoint(point, Node, canvas)
            : point;

    public Rect GetPixelAdjustedRect() =>
        Canvas is var canvas && canvas != null && canvas.IsPixelPerfect
            ? RectNodeUtility.PixelAdjustRect(RectNode!, canvas)
            : RectNode!.Rect;

    /// <summary>Fades the tint that multiplies the colour; the colour itself stays.</summary>
    public virtual void CrossFadeColor(
        Color target,
        float duration,
        bool ignoreTimeScale,
        bool useAlpha,
        bool useRgb = true
    )
    {
        if (!useAlpha && !useRgb)
            return;
        Color from = Renderer.Tint;
        Color to = new(
            useRgb ? target.R : from.R,
            useRgb ? target.G : from.G,
            useRgb ? target.B : from.B,
            useAlpha ? target.A : from.A
        );
        if (duration <= 0f || from == to || !IsActive())
        {
            fade = null;
            SetTint(to);
            return;
        }
        fade = new ColorFade(from, to, duration, ignoreTimeScale);
        StageHost.Current.Ui.Fading.Add(this);
    }

    public virtual void CrossFadeAlpha(float alpha, float duration, bool ignoreTimeScale) =>
        CrossFadeColor(new Color(0, 0, 0, alpha), duration, ignoreTimeScale, true, false);

    /// <summary>Sets the colour that a fade multiplies with. A graphic with further parts passes it on to them.</summary>
    protected virtual void SetTint(Color tint) => Renderer.Tint = tint;

    /// <summary>Advances the fade. Returns false when it has finished.</summary>
    internal bool StepFade(float delta, float unscaledDelta)
    {
        if (fade is null)
            return false;
        fade.Elapsed += fade.IgnoreTimeScale ? unscaledDelta : delta;
        SetTint(Color.Lerp(fade.From, fade.To, fade.Elapsed / fade.Duration));
        if (fade.Elapsed < fade.Duration)
            return true;
        fade = null;
        return false;
    }

    private sealed class ColorFade(Color from, Color to, float duration, bool ignoreTimeScale)
    {
        public readonly Color From = from;
        public readonly Color To = to;
        public readonly float Duration = duration;
        public readonly bool IgnoreTimeScale = ignoreTimeScale;
        public float Elapsed;
    }
}
