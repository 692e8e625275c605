using Stage.Graphics;

namespace Stage;

/// <summary>
/// Draws something where its object stands. Material i draws sub-mesh i; further materials draw the last one again.
/// </summary>
public abstract class Renderer : Component
{
    private SceneMaterial?[] materials = [];
    private bool ownsMaterials;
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
    private protected override bool WantsOn => Enabled;

    public SceneMaterial?[] SharedMaterials
    {
        get => materials;
        set => (materials, ownsMaterials) = (value ?? [], false);
    }

    [NotAuthored]
    public SceneMaterial? SharedMaterial
    {
        get => First(materials);
        set => SharedMaterials = materials.Length > 1 ? [value, .. materials[1..]] : [value];
    }

    /// <summary>Copies that belong to this renderer, made when first asked for.</summary>
    [NotAuthored]
    public SceneMaterial?[] Materials
    {
        get
        {
            if (ownsMaterials)
                return materials;
            materials = Array.ConvertAll(
                materials,
                shared => shared == null ? null : new SceneMaterial(shared) { Name = shared.Name + " (Instance)" }
            );
            ownsMaterials = true;
            return materials;
        }
        set => (materials, ownsMaterials) = (value ?? [], true);
    }

    [NotAuthored]
    public SceneMaterial? Material
    {
        get => First(Materials);
        set => Materials = materials.Length > 1 ? [value, .. materials[1..]] : [value];
    }

    private static SceneMaterial? First(SceneMaterial?[] list) => list.Length == 0 || list[0] == null ? null : list[0];

    public int SortingLayer { get; set; }
    public int SortingOrder { get; set; }
    public bool CastsShadows { get; set; } = true;

    /// <summary>Only its shadow shows.</summary>
    public bool ShadowsOnly { get; set; }
    public bool ReceivesShadows { get; set; } = true;
    public int LightmapIndex { get; set; } = -1;

    /// <summary>Where the object lies in its lightmap: scale in x and y, offset in z and w.</summary>
    public Vector4 LightmapScaleOffset { get; set; } = new(1, 1, 0, 0);

    /// <summary>Some camera saw it in the last frame.</summary>
    public bool IsVisible { get; internal set; }
    internal int SeenInFrame = -1;
    internal int Place;
    internal bool HiddenByLod;

    /// <summary>A camera that sees it is about to draw. Other cameras can be drawn from here.</summary>
    public event Action<Camera>? WillRender;
    internal bool HasListeners => WillRender is not null;

    internal void TellWillRender(Camera camera) =>
        Listeners.Raise(WillRender, camera, static (listener, camera) => listener(camera));

    internal void Saw(bool visible)
    {
        IsVisible = visible;
        foreach (ScriptComponent component in Owner.GetComponents<ScriptComponent>())
            DebugLog.Guard(visible ? component.WhenVisible : component.WhenInvisible);
    }

    /// <summary>The box in the world around all that is drawn.</summary>
    public abstract Bounds Bounds { get; }

    /// <summary>The same for what one material draws, where that is known.</summary>
    internal virtual Bounds BoundsOf(int subMesh) => Bounds;

    public bool HasPropertyBlock => block is { IsEmpty: false };

    public void GetPropertyBlock(PropertyBlock into) => into.CopyFrom(block);

    /// <summary>The values are copied; an empty block, or none, takes the old ones away.</summary>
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

    /// <summary>Says what to draw for a camera; false when there is nothing now.</summary>
    internal abstract bool Fill(ref DrawCall call, Camera? camera);

    private protected override void Joined() => StageHost.Current.Graphics.Renderers.Add(this);

    private protected override void Left()
    {
        StageHost.Current.Graphics.Renderers.Remove(this);
        IsVisible = false;
    }
}
