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

    /// <summary>The blocks of single materials, by the material's index.</summary>
    private PropertyBlock?[] blocks = [];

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
    /// then too, unless it is the own copy of a renderer that has been destroyed: that one is taken over.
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
        if (takesOverCopies && shared.CopiedFor != 0 && IsGone(shared.CopiedFor))
            shared.CopiedFor = InstanceId;
        if (shared.CopiedFor == InstanceId)
            return shared;
        return new(shared) { Name = shared.Name + " (Instance)", CopiedFor = InstanceId };
    }

    /// <summary>Whether a renderer is destroyed, or will be in this frame. One that is only hidden may return.</summary>
    private static bool IsGone(int instanceId)
    {
        if (ObjectTable.Find(instanceId) is not Renderer { IsDoomed: false } renderer)
            return true;
        for (SceneNode? at = renderer.Node; at != null; at = at.Parent)
            if (at.Owner.IsDoomed)
                return true;
        return false;
    }

    private static SceneMaterial? First(SceneMaterial?[] list) => list.Length == 0 || list[0] == null ? null : list[0];

    public int SortingLayer { get; set; }
    public int SortingOrder { get; set; }

    /// <summary>
    /// Among what has the same sorting layer, sorting order and render queue, higher priorities are drawn later. What
    /// has the same priority too is sorted by its distance.
    /// </summary>
    public int Priority { get; set; }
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
    internal float LodFade;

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

    public bool HasPropertyBlock => block is { IsEmpty: false } || blocks.Length > 0;

    public void GetPropertyBlock(PropertyBlock into) => into.CopyFrom(block);

    /// <summary>Returns the block that was set for one material alone.</summary>
    public void GetPropertyBlock(PropertyBlock into, int material) =>
        into.CopyFrom(blocks.ElementAtOrDefault(material));

    /// <summary>Copies the block's values. A null or empty block removes the current ones.</summary>
    public void SetPropertyBlock(PropertyBlock? values) => Hold(ref block, values);

    /// <summary>
    /// Gives one of the materials a block of its own, which replaces the renderer's. A null or empty block removes it.
    /// </summary>
    public void SetPropertyBlock(PropertyBlock? values, int material)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan((uint)material, (uint)byte.MaxValue, nameof(material));
        if (material >= blocks.Length)
            Array.Resize(ref blocks, material + 1);
        Hold(ref blocks[material], values);
        if (Array.TrueForAll(blocks, own => own is null))
            blocks = [];
    }

    private static void Hold(ref PropertyBlock? block, PropertyBlock? values)
    {
        if (values is null || values.IsEmpty)
            block = null;
        else
            (block ??= new()).CopyFrom(values);
    }

    /// <summary>Returns the block with which a material draws a sub-mesh.</summary>
    internal PropertyBlock? BlockOf(SceneMaterial? material, int subMesh)
    {
        if (blocks.Length == 0)
            return block;
        // A material that covers several sub-meshes does not have their index.
        bool isOwn = subMesh < materials.Length && ReferenceEquals(materials[subMesh], material);
        int index = isOwn ? subMesh : Array.IndexOf(materials, material);
        return (uint)index < (uint)blocks.Length && blocks[index] is { } own ? own : block;
    }

    /// <summary>Fills in the geometry of a draw call. Returns false if there is nothing to draw.</summary>
    internal abstract bool Fill(ref DrawCall call, Camera? camera);

    private protected override void Joined() => StageHost.Current.Graphics.Renderers.Add(this);

    private protected override void Left()
    {
        StageHost.Current.Graphics.Renderers.Remove(this);
        IsVisible = false;
    }
}
