using Silk.NET.OpenGL;
using Stage.Profiling;

namespace Stage.Graphics.Gl;

/// <summary>
/// The GPU resources of a render target. A multisampled one renders into separate renderbuffers, and the screen may
/// render into the window's; they are copied into the texture when it is next read.
/// </summary>
internal sealed class GlTarget : GpuCopy
{
    /// <summary>
    /// The memory limit for all targets together. A software driver never refuses an allocation, and would exhaust the
    /// machine's memory instead.
    /// </summary>
    private const long MaxSoftwareBytes = 1L << 30;

    private readonly GlDevice device;
    private readonly long bytes;
    private readonly int width;
    private readonly int height; // copied, because a reference to the owner would keep it from being garbage collected
    private readonly GlTexture texture;
    private readonly uint depthBuffer;
    private readonly uint colorBuffer;
    private readonly bool isDepth;
    private readonly bool hasMipmaps;
    private bool mipmapsAreMade;
    private bool mipmapsAreOld;

    /// <summary>The framebuffer that draws go to, which is 0 for the window.</summary>
    public uint DrawFrame { get; }

    /// <summary>True if it was drawn to since it was last resolved.</summary>
    public bool Changed { get; set; } = true;
    public bool IsEncoded { get; }
    public bool IsDrawnElsewhere => DrawFrame != texture.Frame;

    private FramebufferAttachment Place =>
        isDepth ? FramebufferAttachment.DepthStencilAttachment : FramebufferAttachment.ColorAttachment0;
    private ClearBufferMask Buffers => isDepth ? ClearBufferMask.DepthBufferBit : ClearBufferMask.ColorBufferBit;

    public GlTarget(GlDevice device, RenderTexture owner)
    {
        this.device = device;
        width = owner.Width;
        height = owner.Height;
        GL gl = device.Api;
        isDepth = owner.Format == TextureFormat.Depth24Stencil8;
        hasMipmaps = owner.HasMipmaps;
        IsEncoded = owner.HoldsEncodedColors;
        uint samples = owner.IsCube ? 1u : (uint)Math.Min(owner.Samples, device.MaxSamples);
        bytes = samples * owner.BytesOfOneSample;
        if (device.IsSoftware && owner != device.World.Screen && device.TargetBytes + bytes > MaxSoftwareBytes)
            throw new InvalidOperationException(
                $"No memory for a render target of {width} x {height} pixels: others hold {device.TargetBytes >> 20} MB."
            );
        device.TargetBytes += bytes;
        texture = new(device, owner);
        uint frame = NewFrame();
        AttachTexture(Place);
        if (isDepth)
            gl.DrawBuffer(DrawBufferMode.None);
        texture.Frame = DrawFrame = frame;
        if (device.IsWindow(owner))
        {
            DrawFrame = 0;
            device.RefreshWindow();
            return;
        }
        if (samples > 1)
        {
            DrawFrame = NewFrame();
            if (isDepth)
                gl.DrawBuffer(DrawBufferMode.None);
            else
                colorBuffer = NewBuffer(
                    samples,
                    GlTexture.Formats(owner.Format, owner.IsLinear).Inner,
                    FramebufferAttachment.ColorAttachment0
                );
        }
        if (owner.DepthBits > 0 && !isDepth || samples > 1 && isDepth)
            depthBuffer = NewBuffer(
                samples,
                InternalFormat.Depth24Stencil8,
                FramebufferAttachment.DepthStencilAttachment
            );
        if (gl.CheckFramebufferStatus(FramebufferTarget.Framebuffer) is var status and not GLEnum.FramebufferComplete)
            DebugLog.Error(
                $"The render target {owner.Name} ({owner.Width} x {owner.Height}, {owner.Format}) cannot be drawn to: {status}"
            );
        device.ClearFrame(true, true, Color.Clear);
    }

    private uint NewFrame()
    {
        uint frame = device.Api.GenFramebuffer();
        device.Live++;
        device.Api.BindFramebuffer(FramebufferTarget.Framebuffer, frame);
        return frame;
    }

    private uint NewBuffer(uint samples, InternalFormat format, FramebufferAttachment place)
    {
        GL gl = device.Api;
        uint buffer = gl.GenRenderbuffer();
        device.Live++;
        gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, buffer);
        gl.RenderbufferStorageMultisample(
            RenderbufferTarget.Renderbuffer,
            samples > 1 ? samples : 0,
            format,
            (uint)width,
            (uint)height
        );
        gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, place, RenderbufferTarget.Renderbuffer, buffer);
        return buffer;
    }

    /// <summary>Resolves multisampling if needed, and returns the texture.</summary>
    /// <param name="withMipmaps">Also updates the mipmaps. They are always made once, or nothing could be read.</param>
    public GlTexture Resolved(bool withMipmaps = false)
    {
        Resolve();
        if (hasMipmaps && (mipmapsAreOld && withMipmaps || !mipmapsAreMade))
        {
            texture.MakeMipmaps();
            (mipmapsAreOld, mipmapsAreMade) = (false, true);
        }
        return texture;
    }

    private void Resolve()
    {
        if (!Changed)
            return;
        (Changed, mipmapsAreOld) = (false, true);
        if (IsDrawnElsewhere)
            device.CopyFrame(DrawFrame, texture.Frame, width, height, Buffers);
    }

    /// <summary>Copies a target to one side of this cube, whose rows begin at the top.</summary>
    public void CopyToSide(GlTarget from, int side)
    {
        uint source = from.Resolved().Frame;
        AttachSide(side);
        device.CopyFrame(source, texture.Frame, width, height, Buffers, upsideDown: true);
        AttachSide(0);
        device.Rebind();
        Changed = true;
    }

    private void AttachSide(int side)
    {
        device.Api.BindFramebuffer(FramebufferTarget.Framebuffer, texture.Frame);
        AttachTexture(Place, side);
    }

    public void AttachColor(FramebufferAttachment place)
    {
        if (colorBuffer != 0)
            device.Api.FramebufferRenderbuffer(
                FramebufferTarget.Framebuffer,
                place,
                RenderbufferTarget.Renderbuffer,
                colorBuffer
            );
        else
            AttachTexture(place);
    }

    public void AttachDepth()
    {
        if (isDepth && depthBuffer == 0)
            AttachTexture(FramebufferAttachment.DepthStencilAttachment);
        else
            device.Api.FramebufferRenderbuffer(
                FramebufferTarget.Framebuffer,
                FramebufferAttachment.DepthStencilAttachment,
                RenderbufferTarget.Renderbuffer,
                depthBuffer
            );
    }

    private void AttachTexture(FramebufferAttachment place, int side = 0) =>
        device.Api.FramebufferTexture2D(FramebufferTarget.Framebuffer, place, texture.Side(side), texture.Handle, 0);

    protected override void Free()
    {
        GL gl = device.Api;
        if (IsDrawnElsewhere && DrawFrame != 0)
        {
            gl.DeleteFramebuffer(DrawFrame);
            device.Live--;
        }
        gl.DeleteFramebuffer(texture.Frame);
        device.Live--;
        foreach (uint buffer in (ReadOnlySpan<uint>)[depthBuffer, colorBuffer])
            if (buffer != 0)
            {
                gl.DeleteRenderbuffer(buffer);
                device.Live--;
            }
        texture.Dispose();
        device.TargetBytes -= bytes;
    }
}
