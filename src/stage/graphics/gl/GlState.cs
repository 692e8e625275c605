using Silk.NET.OpenGL;

namespace Stage.Graphics.Gl;

/// <summary>A cache of the OpenGL render state, so that only changes are sent to the driver.</summary>
internal sealed class GlState(GL gl, GraphicsWorld world)
{
    private RenderState now = new(
        (CullMode)(-1),
        (Comparison)(-1),
        false,
        (BlendFactor)(-1),
        default,
        default,
        default,
        -1,
        -1,
        -1,
        new(-1)
    );
    private bool? isMirrored;

    /// <summary>
    /// Enables the driver's linear-to-sRGB conversion on write. It is used for sRGB textures, never for the window.
    /// </summary>
    public bool SrgbWrite
    {
        get;
        set
        {
            if (field != value)
                Switch(EnableCap.FramebufferSrgb, field = value);
        }
    }

    /// <summary>Enables the four clip distances of a clip rectangle.</summary>
    public bool Clips
    {
        get;
        set
        {
            for (int edge = 0; edge < 4 && field != value; edge++)
                Switch(EnableCap.ClipDistance0 + edge, value);
            field = value;
        }
    }

    /// <summary>Front faces are clockwise, or counter-clockwise on an object mirrored by a negative scale.</summary>
    public bool IsMirrored
    {
        set
        {
            if (isMirrored != value)
                gl.FrontFace(value ? FrontFaceDirection.Ccw : FrontFaceDirection.CW);
            isMirrored = value;
        }
    }

    private void Switch(EnableCap what, bool on)
    {
        if (on)
            gl.Enable(what);
        else
            gl.Disable(what);
    }

    /// <summary>Resets the write masks, which apply to clears as well as to draws.</summary>
    public void AllowClear()
    {
        Apply(
            new(
                CullMode.Off,
                Comparison.Always,
                true,
                BlendFactor.One,
                BlendFactor.Zero,
                BlendFactor.One,
                BlendFactor.Zero,
                15,
                0,
                0,
                null
            )
        );
        gl.StencilMask(255);
    }

    public void Apply(in RenderState next)
    {
        if (next == now)
            return;
        world.Stats.RenderStateChanges++;
        if (next.Cull != now.Cull)
        {
            Switch(EnableCap.CullFace, next.Cull != CullMode.Off);
            if (next.Cull != CullMode.Off)
                gl.CullFace(next.Cull == CullMode.Front ? TriangleFace.Front : TriangleFace.Back);
        }
        if (next.DepthTest != now.DepthTest || next.DepthWrite != now.DepthWrite)
        {
            // OpenGL does not write depth while the depth test is disabled.
            Switch(
                EnableCap.DepthTest,
                next.DepthTest is not (Comparison.Always or Comparison.Disabled) || next.DepthWrite
            );
            gl.DepthFunc((DepthFunction)Compare(next.DepthTest));
            gl.DepthMask(next.DepthWrite);
        }
        if (
            next.Source != now.Source
            || next.Destination != now.Destination
            || next.SourceAlpha != now.SourceAlpha
            || next.DestinationAlpha != now.DestinationAlpha
        )
        {
            Switch(
                EnableCap.Blend,
                next
                    is not {
                        Source: BlendFactor.One,
                        Destination: BlendFactor.Zero,
                        SourceAlpha: BlendFactor.One,
                        DestinationAlpha: BlendFactor.Zero
                    }
            );
            gl.BlendFuncSeparate(
                Factor(next.Source),
                Factor(next.Destination),
                Factor(next.SourceAlpha),
                Factor(next.DestinationAlpha)
            );
        }
        if (next.ColorMask != now.ColorMask)
            gl.ColorMask(
                (next.ColorMask & 1) != 0,
                (next.ColorMask & 2) != 0,
                (next.ColorMask & 4) != 0,
                (next.ColorMask & 8) != 0
            );
        if (next.OffsetFactor != now.OffsetFactor || next.OffsetUnits != now.OffsetUnits)
        {
            Switch(EnableCap.PolygonOffsetFill, next.OffsetFactor != 0 || next.OffsetUnits != 0);
            gl.PolygonOffset(next.OffsetFactor, next.OffsetUnits);
        }
        if (next.Stencil != now.Stencil)
        {
            Switch(EnableCap.StencilTest, next.Stencil is { Compare: not Comparison.Disabled });
            if (next.Stencil is { } stencil)
            {
                gl.StencilFunc((StencilFunction)Compare(stencil.Compare), stencil.Reference, (uint)stencil.ReadMask);
                gl.StencilOp(Action(stencil.Fail), Action(stencil.DepthFail), Action(stencil.Pass));
                gl.StencilMask((uint)stencil.WriteMask);
            }
        }
        now = next;
    }

    private static GLEnum Compare(Comparison comparison) =>
        comparison switch
        {
            Comparison.Never => GLEnum.Never,
            Comparison.Less => GLEnum.Less,
            Comparison.Equal => GLEnum.Equal,
            Comparison.LessEqual => GLEnum.Lequal,
            Comparison.Greater => GLEnum.Greater,
            Comparison.NotEqual => GLEnum.Notequal,
            Comparison.GreaterEqual => GLEnum.Gequal,
            _ => GLEnum.Always,
        };

    private static StencilOp Action(StencilAction action) =>
        action switch
        {
            StencilAction.Zero => StencilOp.Zero,
            StencilAction.Replace => StencilOp.Replace,
            StencilAction.IncreaseClamped => StencilOp.Incr,
            StencilAction.DecreaseClamped => StencilOp.Decr,
            StencilAction.Invert => StencilOp.Invert,
            StencilAction.IncreaseWrapped => StencilOp.IncrWrap,
            StencilAction.DecreaseWrapped => StencilOp.DecrWrap,
            _ => StencilOp.Keep,
        };

    private static BlendingFactor Factor(BlendFactor factor) =>
        factor switch
        {
            BlendFactor.Zero => BlendingFactor.Zero,
            BlendFactor.DstColor => BlendingFactor.DstColor,
            BlendFactor.SrcColor => BlendingFactor.SrcColor,
            BlendFactor.OneMinusDstColor => BlendingFactor.OneMinusDstColor,
            BlendFactor.SrcAlpha => BlendingFactor.SrcAlpha,
            BlendFactor.OneMinusSrcColor => BlendingFactor.OneMinusSrcColor,
            BlendFactor.DstAlpha => BlendingFactor.DstAlpha,
            BlendFactor.OneMinusDstAlpha => BlendingFactor.OneMinusDstAlpha,
            BlendFactor.SrcAlphaSaturate => BlendingFactor.SrcAlphaSaturate,
            BlendFactor.OneMinusSrcAlpha => BlendingFactor.OneMinusSrcAlpha,
            _ => BlendingFactor.One,
        };
}
