namespace Stage.Graphics;

/// <summary>The interface to the graphics driver. This base class draws nothing and serves headless hosts.</summary>
internal class Device : IDisposable
{
    /// <summary>The number of GPU objects (textures, buffers, programs) that this host has allocated.</summary>
    public virtual int ObjectCount => 0;
    public virtual int MaxSamples => 8;

    /// <summary>True for a software rasterizer, where every pixel and every sample is expensive.</summary>
    public virtual bool IsSoftware => false;

    /// <summary>True if the edge filter costs less than multisampling, and the driver supports it.</summary>
    public virtual bool PrefersEdgeFilter => false;

    /// <summary>What the driver calls its GPU and its maker. Null without a driver.</summary>
    public virtual (string Name, string Vendor, string Version)? Identity => null;

    /// <summary>The view-projection matrix. Shaders see it as "_WorldToClip".</summary>
    public virtual Matrix4x4 WorldToClip { get; set; } = Matrix4x4.Identity;

    public virtual bool Compiles(Shader shader, int pass = 0, ulong variant = 0) => true;

    public virtual void Upload(Texture2D texture) { }

    public virtual void Upload(Mesh mesh) { }

    public virtual void GenerateMipmaps(RenderTexture target) { }

    public virtual void Create(RenderTexture target) => target.OnGpu ??= new GpuCopy();

    public virtual Color32[] Read(RenderTexture from, int x, int y, int width, int height) =>
        new Color32[width * height];

    /// <param name="depth">A target whose depth and stencil buffers are used instead of the first target's own.</param>
    public virtual void SetTarget(RenderTexture target, RenderTexture? second = null, RenderTexture? depth = null) =>
        Create(target);

    public virtual void SetViewport(int x, int y, int width, int height) { }

    public virtual void Clear(bool color, bool depth, Color background) { }

    public virtual void Draw(in DrawCall call) { }

    /// <summary>Copies the depth buffer, resolving multisampling. Both targets must have the same size.</summary>
    public virtual void CopyDepth(RenderTexture from, RenderTexture to) => Create(to);

    /// <summary>Copies a target to one side of a cube of the same size and format.</summary>
    public virtual void CopyToSide(RenderTexture from, RenderTexture cube, int side) => Create(cube);

    /// <summary>Copies the colour buffer to a target of the same size and format.</summary>
    public virtual void CopyColor(RenderTexture from, RenderTexture to) => Create(to);

    public virtual void Present(RenderTexture screen) { }

    /// <summary>
    /// Frees the GPU resources of objects that were garbage collected, and of canvases not in the list. Call it once a
    /// frame.
    /// </summary>
    public virtual void Sweep(List<UiDrawing> canvases) { }

    public virtual void Dispose() { }
}
