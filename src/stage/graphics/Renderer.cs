using Stage.Graphics;

namespace Stage;

/// <summary>Draws something where its object stands. Material i draws sub-mesh i; further materials draw the last one again.</summary>
public abstract class Renderer : Component
{
    private SceneMaterial?[] materials = [];
    private bool ownsMaterials;
    private PropertyBlock? block;

    public bool Enabled { get; set { field = value; if (Owner != null) Refresh(); } } = true;
    private protected override bool WantsOn => Enabled;

    public SceneMaterial?[] SharedMaterials
    {
        get => materials;
        set => (materials, ownsMaterials) = (value, false);
    }
    [NotAuthored] public SceneMaterial? SharedMaterial { get => First(materials); set => SharedMaterials = materials.Length > 1 ? [value, .. materials[1..]] : [value]; }

    /// <summary>Copies that belong to this renderer, made when first asked for.</summary>
    [NotAuthored]
    public SceneMaterial?[] Materials
    {
        get
        {
            if (ownsMaterials) return materials;
            materials = Array.ConvertAll(materials, shared => shared == null ? null : new SceneMaterial(shared) { Name = shared.Name + " (Instance)" });
            ownsMaterials = true;
            return materials;
        }
        set => (materials, ownsMaterials) = (value, true);
    }
    [NotAuthored] public SceneMaterial? Material { get => First(Materials); set => Materials = materials.Length > 1 ? [value, .. materials[1..]] : [value]; }

    private static SceneMaterial? First(SceneMaterial?[] list) => list.Length == 0 || list[0] == null ? null : list[0];

    public int SortingLayer { get; set; }
    public int SortingOrder { get; set; }
    public bool CastsShadows { get; set; } = true;
    public bool ReceivesShadows { get; set; } = true;
    public int LightmapIndex { get; set; } = -1;
    /// <summary>Where the object lies in its lightmap: scale in x and y, offset in z and w.</summary>
    public Vector4 LightmapScaleOffset { get; set; } = new(1, 1, 0, 0);

    /// <summary>Some camera saw it in the last frame.</summary>
    public bool IsVisible { get; internal set; }
    internal int SeenInFrame = -1, Place;
    internal bool HiddenByLod;

    /// <summary>A camera that sees it is about to draw. Other cameras can be drawn from here.</summary>
    public event Action<Camera>? WillRender;
    internal void TellWillRender(Camera camera)
    {
        if (WillRender is { } listeners) DebugLog.Guard(() => listeners(camera));
    }

    internal void Saw(bool visible)
    {
        if (visible == IsVisible) return;
        IsVisible = visible;
        foreach (ScriptComponent component in Owner.GetComponents<ScriptComponent>())
            DebugLog.Guard(visible ? component.WhenVisible : component.WhenInvisible);
    }

    /// <summary>The box in the world around all that is drawn.</summary>
    public abstract Bounds Bounds { get; }

    public bool HasPropertyBlock => block is { IsEmpty: false };
    public void GetPropertyBlock(PropertyBlock into) => into.CopyFrom(block);
    /// <summary>The values are copied; an empty block, or none, takes the old ones away.</summary>
    public void SetPropertyBlock(PropertyBlock? values)
    {
        if (values is null || values.IsEmpty) { block = null; return; }
        (block ??= new()).CopyFrom(values);
    }
    internal PropertyBlock? Block => block;

    /// <summary>The block with what the frame adds for lit surfaces.</summary>
    internal PropertyBlock? DrawnBlock
    {
        get
        {
            Texture2D[] lightmaps = StageHost.Current.Graphics.Lighting.Lightmaps;
            bool isMapped = LightmapIndex >= 0 && LightmapIndex < lightmaps.Length;
            if (!isMapped && ReceivesShadows) return block;
            var now = (block?.Values.Version ?? -1, isMapped ? lightmaps[LightmapIndex] : null, LightmapScaleOffset, ReceivesShadows);
            if (lit is not null && now == litOf) return lit;
            lit = new();
            lit.CopyFrom(block);
            lit.SetVector("_ObjectLight", new(isMapped ? 1 : 0, ReceivesShadows ? 0 : 1, 0, 0));
            if (isMapped) { lit.SetTexture("_Lightmap", lightmaps[LightmapIndex]); lit.SetVector("_Lightmap_ST", LightmapScaleOffset); }
            litOf = now;
            return lit;
        }
    }
    private PropertyBlock? lit;
    private (int, Texture2D?, Vector4, bool) litOf;

    /// <summary>Says what to draw for a camera; false when there is nothing now.</summary>
    internal abstract bool Fill(ref DrawCall call, Camera? camera);

    private protected override void Joined() => StageHost.Current.Graphics.Renderers.Add(this);
    private protected override void Left()
    {
        StageHost.Current.Graphics.Renderers.Remove(this);
        IsVisible = false;
    }
}

/// <summary>Holds the mesh that the object's <see cref="MeshRenderer"/> draws.</summary>
public sealed class MeshFilter : Component
{
    private bool ownsMesh;

    public Mesh? SharedMesh { get; set { field = value; ownsMesh = false; } }

    /// <summary>A copy that belongs to this object, made when first asked for.</summary>
    [NotAuthored]
    public Mesh? Mesh
    {
        get
        {
            if (!ownsMesh && SharedMesh != null) { SharedMesh = SharedMesh.Copy(); ownsMesh = true; }
            return SharedMesh;
        }
        set => SharedMesh = value;
    }
}

/// <summary>Draws the mesh of the object's <see cref="MeshFilter"/>.</summary>
public sealed class MeshRenderer : Renderer
{
    private MeshFilter? filter;

    internal Mesh? Mesh
    {
        get
        {
            if (filter == null) filter = GetComponent<MeshFilter>();
            return filter == null ? null : filter.SharedMesh;
        }
    }

    public override Bounds Bounds
    {
        get
        {
            Mesh? mesh = Mesh;
            return mesh == null ? new(Node.Position, Vector3.Zero) : mesh.Bounds.Transformed(Node.LocalToWorld);
        }
    }

    internal override bool Fill(ref DrawCall call, Camera? camera)
    {
        call.Mesh = Mesh;
        call.Matrix = Node.LocalToWorld;
        return call.Mesh != null;
    }
}
