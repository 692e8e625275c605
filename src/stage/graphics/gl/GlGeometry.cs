using Silk.NET.OpenGL;

namespace Stage.Graphics.Gl;

/// <summary>A vertex buffer and an index buffer with their vertex array object.</summary>
internal abstract unsafe class GlGeometry : GpuCopy
{
    /// <summary>
    /// The least distance between two blocks of attributes in a vertex buffer. Drivers may merge blocks that begin within
    /// 2047 bytes of each other, and then compile the vertex shader anew for each number of vertices.
    /// </summary>
    protected const int BlockDistance = 2048;

    protected readonly GlDevice Device;
    protected readonly uint Layout;
    protected readonly uint Vertices;
    protected readonly uint Indices;

    protected GlGeometry(GlDevice device)
    {
        Device = device;
        GL gl = device.Api;
        Layout = gl.GenVertexArray();
        Vertices = gl.GenBuffer();
        Indices = gl.GenBuffer();
        device.Live += 3;
        Bind();
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, Indices);
    }

    protected void Bind()
    {
        Device.Api.BindVertexArray(Layout);
        Device.Api.BindBuffer(BufferTargetARB.ArrayBuffer, Vertices);
    }

    protected void Attribute(uint place, int count, VertexAttribPointerType type, int stride, int offset)
    {
        Device.Api.EnableVertexAttribArray(place);
        Device.Api.VertexAttribPointer(
            place,
            count,
            type,
            type == VertexAttribPointerType.UnsignedByte,
            (uint)stride,
            (void*)offset
        );
    }

    protected void DrawTriangles(int byteOffset, int indexCount, DrawElementsType type = DrawElementsType.UnsignedInt)
    {
        DrawElements(PrimitiveType.Triangles, byteOffset, indexCount, type);
        Device.World.Stats.Triangles += indexCount / 3;
    }

    protected void DrawElements(
        PrimitiveType kind,
        int byteOffset,
        int indexCount,
        DrawElementsType type = DrawElementsType.UnsignedInt
    )
    {
        Device.Api.DrawElements(kind, (uint)indexCount, type, (void*)byteOffset);
        Device.World.Stats.Draws++;
    }

    protected override void Free()
    {
        GL gl = Device.Api;
        gl.DeleteVertexArray(Layout);
        gl.DeleteBuffer(Vertices);
        gl.DeleteBuffer(Indices);
        Device.Live -= 3;
    }
}
