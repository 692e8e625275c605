namespace Stage.Graphics;

/// <summary>The driver's side of drawing. This one draws nothing: it serves hosts without a window.</summary>
internal class Device : IDisposable
{
    /// <summary>Everything the driver holds for this host.</summary>
    public virtual int ObjectCount => 0;
    public virtual int MaxSamples => 8;

    /// <summary>The processor draws, so each pixel and each sample is dear.</summary>
    public virtual bool IsSoftware => false;

    /// <summary>From the world into the target. Shaders see it as "_WorldToClip".</summary>
    public virtual Matrix4x4 WorldToClip { get; set; } = Matrix4x4.Identity;

    public virtual bool Compiles(Shader shader) => true;

    public virtual void Upload(Texture2D texture) { }

    public virtual void Upload(Mesh mesh) { }

    public virtual void Create(RenderTexture target) => target.OnGpu ??= new GpuCopy();

    public virtual Color32[] Read(RenderTexture from, int x, int y, int width, int height) =>
        new Color32[width * height];

    /// <param name="depth">Whose depth and stencil to use instead of the first target's own.</param>
    public virtual void SetTarget(RenderTexture target, RenderTexture? second = null, RenderTexture? depth = null) =>
        Create(target);

    public virtual void SetViewport(int x, int y, int width, int height) { }

    public virtual void Clear(bool color, bool depth, Color background) { }

    public virtual void Draw(in DrawCall call) { }

    /// <summary>Depth as it stands, also from many samples into one. Both have the same size.</summary>
    public virtual void CopyDepth(RenderTexture from, RenderTexture to) => Create(to);

    /// <summary>The pixels as they stand, to the same place of a target of the same size and format.</summary>
    public virtual void CopyColor(RenderTexture from, RenderTexture to) => Create(to);

    public virtual void Present(RenderTexture screen) { }

    /// <summary>Gives back what belonged to objects that nobody holds any more.</summary>
    public virtual void Sweep(List<UiDrawing> canvases) { }

    public virtual void Dispose() { }
}
