using Stage.Graphics;

namespace Stage;

/// <summary>
/// The base of components that draw something. Material i draws sub-mesh i; further materials draw the last sub-mesh
/// again.
/// </summary>
public abstract class Renderer : Component
{
    private SceneMaterial?[] materials = [];
    private bool takesOverCopies;
    private PropertyBlock? block;

    public bool Enabled
    {
        get;
        set
        {
            field = value;
            if (Owner != null)
                Refresh();
        }
    } = true;

    /// <summary>Hides the renderer without changing <see cref="Enabled"/>, which others may switch meanwhile.</summary>
    [NotAuthored]
    public bool IsSuppressed
    {
        get;
        set
        {
            field = value;
            if (Owner != null)
                Refresh();
        }
    }
    private protected override bool WantsOn => Enabled && !IsSuppressed;

    public SceneMaterial?[] SharedMaterials
    {
        get => materials;
        set => (materials, takesOverCopies) = (value ?? [], false);
    }

    [NotAuthored]
    public SceneMaterial? SharedMaterial
    {
        get => First(materials);
        set => SharedMaterials = materials.Length > 1 ? [value, .. materials[1..]] : [value];
    }

    /// <summary>
    /// This renderer's own copies of its materials, created on first access. A material that is set here is shared until
    /// then too, unless it is the own copy of a renderer that is gone or hidden: that one is taken over.
    /// </summary>
    [NotAuthored]
    public SceneMaterial?[] Materials
    {
        get
        {
            foreach (SceneMaterial? material in materials)
                if (material != null && material.CopiedFor != InstanceId)
                    return materials = Array.ConvertAll(materials, OwnCopyOf);
            return materials;
        }
        set => (materials, takesOverCopies) = (value ?? [], true);
    }

    [NotAuthored]
    public SceneMaterial? Material
    {
        get => First(Materials);
        set => Materials = materials.Length > 1 ? [value, .. materials[1..]] : [value];
    }

    /// <summary>
    /// A copy that this renderer made earlier is kept, because whoever asked for it may still animate it.
    /// </summary>
    private SceneMaterial? OwnCopyOf(SceneMaterial? shared)
    {
        if (shared == null)
            return null;
        if (
            takesOverCopies
            && shared.CopiedFor != 0
            && ObjectTable.Find(shared.CopiedFor) is not Renderer { TakesPart: true }
        )
            shared.CopiedFor = InstanceId;
        if (shared.CopiedFor == InstanceId)
            return shared;
        return new(shared) { Name = shared.Name + " (Instance)", CopiedFor = InstanceId };
    }

    private static SceneMaterial? First(SceneMaterial?[] list) => list.Length == 0 || list[0] == null ? null : list[0];

    public int SortingLayer { get; set; }
    public int SortingOrder { get; set; }
    public bool CastsShadows { get; set; } = true;

    /// <summary>If true, the renderer casts shadows but is itself invisible.</summary>
    public bool ShadowsOnly { get; set; }
    public bool ReceivesShadows { get; set; } = true;

    /// <summary>If positive, cameras skip the renderer when all of it is farther away than this.</summary>
    public float CullDistance { get; set; }
    public int LightmapIndex { get; set; } = -1;

    /// <summary>Where the object lies in its lightmap: scale in x and y, offset in z and w.</summary>
    public Vector4 LightmapScaleOffset { get; set; } = new(1, 1, 0, 0);

    /// <summary>True if any camera saw it in the last frame.</summary>
    public bool IsVisible { get; internal set; }
    internal int SeenInFrame = -1;
    internal bool HiddenByLod;

    /// <summary>Raised before a camera that sees this renderer draws. Handlers may render other cameras.</summary>
    public event Action<Camera>? WillRender;
    internal bool HasListeners => WillRender is not null;

    internal void RaiseWillRender(Camera camera) =>
        Listeners.Raise(WillRender, camera, static (listener, camera) => listener(camera));

    internal virtual void SetVisible(bool visible)
    {
        IsVisible = visible;
        foreach (ScriptComponent component in Owner.GetComponents<ScriptComponent>())
            DebugLog.Guard(visible ? component.WhenVisible : component.WhenInvisible);
    }

    /// <summary>The world-space bounding box.</summary>
    public abstract Bounds Bounds { get; }

    /// <summary>Returns the world-space bounding box of one sub-mesh, or of the whole if that is not known.</summary>
    internal virtual Bounds BoundsOf(int subMesh) => Bounds;

    internal virtual int SubMeshCount => 1;

    /// <summary>True if it is drawn among the overlay canvases, in pixels, instead of by cameras.</summary>
    internal virtual bool IsOverlay => false;

    public bool HasPropertyBlock => block is { IsEmpty: false };

    public void GetPropertyBlock(PropertyBlock into) => into.CopyFrom(block);

    /// <summary>Copies the block's values. A null or empty block removes the current ones.</summary>
    public void SetPropertyBlock(PropertyBlock? values)
    {
        if (values is null || values.IsEmpty)
        {
            block = null;
            return;
        }
        (block ??= new()).CopyFrom(values);
    }

    internal PropertyBlock? Block => block;

    /// <summary>Fills in the geometry of a draw call. Returns false if there is nothing to draw.</summary>
    internal abstract bool Fill(ref DrawCall call, Camera? camera);

    private protected override void Joined() => StageHost.Current.Graphics.Renderers.Add(this);

    private protected override void Left()
    {
        StageHost.Current.Graphics.Renderers.Remove(this);
        IsVisible = false;
    }
}
