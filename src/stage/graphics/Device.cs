namespace Stage.Graphics;

/// <summary>What an object has on the GPU. Its owner gives it back when it is destroyed; for owners that were merely forgotten the
/// device does so.</summary>
internal class GpuCopy : IDisposable
{
    public bool IsDisposed { get; private set; }
    public void Dispose() { if (!IsDisposed) { IsDisposed = true; Free(); } }
    protected virtual void Free() { }
}

/// <summary>One draw of triangles: of a mesh, or of a canvas.</summary>
internal struct DrawCall
{
    public Mesh? Mesh;
    public int SubMesh;
    public UiDrawing? Canvas;
    public int FirstIndex, IndexCount;

    public SceneMaterial Material;
    /// <summary>Draws the material's values with another shader.</summary>
    public Shader? Shader;
    public int Pass;
    public Matrix4x4 Matrix;
    public PropertyBlock? Block;
    /// <summary>Goes before every other "_MainTex".</summary>
    public Texture? MainTexture;
    /// <summary>In the object's own space; nothing outside is drawn.</summary>
    public Rect? Clip;
    /// <summary>For each bone the way from the mesh as bound into the world; the matrix above then has no say.</summary>
    public Matrix4x4[]? Bones;
}

/// <summary>The driver's side of drawing. This one draws nothing: it serves hosts without a window.</summary>
internal class Device : IDisposable
{
    /// <summary>Everything the driver holds for this host.</summary>
    public virtual int ObjectCount => 0;
    public virtual int MaxSamples => 8;

    /// <summary>From the world into the target. Shaders see it as "_WorldToClip".</summary>
    public virtual Matrix4x4 WorldToClip { get; set; } = Matrix4x4.Identity;

    public virtual void Upload(Texture2D texture) { }
    public virtual void Upload(Mesh mesh) { }
    public virtual void Create(RenderTexture target) => target.OnGpu ??= new GpuCopy();
    public virtual Color32[] Read(RenderTexture from, int x, int y, int width, int height) => new Color32[width * height];

    /// <param name="depth">Whose depth and stencil to use instead of the first target's own.</param>
    public virtual void SetTarget(RenderTexture target, RenderTexture? second = null, RenderTexture? depth = null) => Create(target);
    public virtual void SetViewport(int x, int y, int width, int height) { }
    public virtual void Clear(bool color, bool depth, Color background) { }
    public virtual void Draw(in DrawCall call) { }

    /// <summary>Depth as it stands, also from many samples into one. Both have the same size.</summary>
    public virtual void CopyDepth(RenderTexture from, RenderTexture to) => Create(to);
    public virtual void MakeMipmaps(RenderTexture target) { }

    public virtual void Present(RenderTexture screen) { }
    /// <summary>Gives back what belonged to objects that nobody holds any more.</summary>
    public virtual void Sweep(List<UiDrawing> canvases) { }
    public virtual void Dispose() { }
}
