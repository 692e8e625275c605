using Stage.Events;
using Stage.UIEvents;

namespace Stage.UI;

/// <summary>
/// The base of all that a canvas draws. Marking something dirty costs nothing: it is rebuilt once, before the frame is
/// drawn.
/// </summary>
[Requires(typeof(RectNode))]
public abstract class Graphic : UIBehaviour, ICanvasElement
{
    /// <summary>Meshes to build in; one graphic may have another built while it is at work.</summary>
    [PerProcess]
    private static readonly Stack<UiMesh> Spare = new();

    private Color color = Color.White;
    private SceneMaterial? material;
    private bool verticesAreOld = true;
    private bool materialIsOld = true;
    private StageAction? verticesDirty;
    private StageAction? materialDirty;
    private StageAction? layoutDirty;
    private ColorFade? fade;

    internal int Order = -1;
    internal readonly CanvasDrawing.Slot Slot = new();

    public virtual Color Color
    {
        get => color;
        set => Reshape(ref color, value);
    }

    /// <summary>None gives the standard material back.</summary>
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

    /// <summary>Pointers can hit it.</summary>
    public virtual bool RaycastTarget { get; set; } = true;

    /// <summary>
    /// Takes away from the sides that pointers can hit: left, bottom, right, top. Negative values add.
    /// </summary>
    public Vector4 RaycastPadding { get; set; }

    /// <summary>The standard material, shared by all; none when the content has no such shader.</summary>
    public virtual SceneMaterial? DefaultMaterial => StageHost.Current.Ui.DefaultMaterial;
    public virtual Texture? MainTexture => null;

    /// <summary>The material after everything on the object that changes it, masks included.</summary>
    public virtual SceneMaterial? MaterialForRendering
    {
        get
        {
            SceneMaterial? result = Material;
            foreach (Component component in Owner.Components)
                if (component is IMaterialModifier modifier && (component is not Behaviour b || b.IsActiveAndEnabled))
                    result = modifier.GetModifiedMaterial(result);
            return result;
        }
    }

    /// <summary>The nearest canvas above, or on the object itself.</summary>
    public Canvas? Canvas => Stage.Canvas.Above(Node);
    public UiRenderer Renderer { get; } = new();

    /// <summary>Place in the drawing order of all canvases; -1 while it is not drawn.</summary>
    public int Depth => Order;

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
            Renderer.Tint = fade.To;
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
    /// For graphics whose renderer keeps to pixels: this is how much larger than its root canvas the node now stands
    /// still.
    /// </summary>
    internal virtual void WhenScaleSettled(float scale) { }

    /// <summary>Sets a field that the triangles depend on.</summary>
    private protected void Reshape<T>(ref T field, T value)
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
        verticesAreOld = true;
        StageHost.Current.Ui.RegisterForRebuild(this);
        verticesDirty?.Invoke();
    }

    public virtual void SetMaterialDirty()
    {
        if (!IsActive())
            return;
        materialIsOld = true;
        StageHost.Current.Ui.RegisterForRebuild(this);
        materialDirty?.Invoke();
    }

    public void AddDirtyLayoutListener(StageAction listener) => layoutDirty += listener;

    public void RemoveDirtyLayoutListener(StageAction listener) => layoutDirty -= listener;

    public void AddDirtyVerticesListener(StageAction listener) => verticesDirty += listener;

    public void RemoveDirtyVerticesListener(StageAction listener) => verticesDirty -= listener;

    public void AddDirtyMaterialListener(StageAction listener) => materialDirty += listener;

    public void RemoveDirtyMaterialListener(StageAction listener) => materialDirty -= listener;

    /// <summary>Brings what is dirty up to date at once, when the stage is the one before rendering.</summary>
    public virtual void Rebuild(RebuildStage stage)
    {
        if (stage != RebuildStage.PreRender || Renderer.Cull)
            return;
        if (verticesAreOld)
        {
            verticesAreOld = false;
            UpdateGeometry();
        }
        if (materialIsOld)
        {
            materialIsOld = false;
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
            if (components[i] is IMeshModifier modifier and not Behaviour { IsActiveAndEnabled: false })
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

    /// <summary>Takes the size that the content has of itself, where it has one.</summary>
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
            foreach (Component component in node.Owner.Components)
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
            Renderer.Tint = to;
            return;
        }
        fade = new ColorFade(from, to, duration, ignoreTimeScale);
        StageHost.Current.Ui.Fading.Add(this);
    }

    public virtual void CrossFadeAlpha(float alpha, float duration, bool ignoreTimeScale) =>
        CrossFadeColor(new Color(0, 0, 0, alpha), duration, ignoreTimeScale, true, false);

    /// <summary>False when the fade is over.</summary>
    internal bool StepFade(float delta, float unscaledDelta)
    {
        if (fade is null)
            return false;
        fade.Elapsed += fade.IgnoreTimeScale ? unscaledDelta : delta;
        Renderer.Tint = Color.Lerp(fade.From, fade.To, fade.Elapsed / fade.Duration);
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
