using Silk.NET.OpenGL;

namespace Stage.Graphics.Gl;

/// <summary>The streaming vertex buffer through which every <see cref="DynamicGeometry"/> is drawn.</summary>
internal sealed unsafe class GlDynamicGeometry : GlGeometry
{
    /// <summary>The vertices of one draw call, limited by its 16-bit indices.</summary>
    private const int MaxVertices = 65536;

    public GlDynamicGeometry(GlDevice device)
        : base(device)
    {
        Attribute(0, 3, VertexAttribPointerType.Float, sizeof(DynamicVertex), 0);
        Attribute(3, 4, VertexAttribPointerType.UnsignedByte, sizeof(DynamicVertex), sizeof(Vector3));
        Attribute(4, 2, VertexAttribPointerType.Float, sizeof(DynamicVertex), sizeof(Vector3) + sizeof(Color32));
        ReadOnlySpan<int> quad = [0, 1, 2, 0, 2, 3];
        ushort[] indices = new ushort[MaxVertices / 4 * 6];
        for (int i = 0; i < indices.Length; i++)
            indices[i] = (ushort)(i / 6 * 4 + quad[i % 6]);
        device.Api.BufferData<ushort>(BufferTargetARB.ElementArrayBuffer, indices, BufferUsageARB.StaticDraw);
    }

    public void Draw(DynamicGeometry geometry)
    {
        Bind();
        for (int first = 0; first < geometry.Vertices.Length; first += MaxVertices)
        {
            int count = Math.Min(MaxVertices, geometry.Vertices.Length - first);
            ReadOnlySpan<DynamicVertex> vertices = geometry.Vertices.Slice(first, count);
            if (geometry.CustomData.IsEmpty)
            {
                Device.Api.BufferData(BufferTargetARB.ArrayBuffer, vertices, BufferUsageARB.StreamDraw);
                DrawTriangles(0, count / 4 * 6, DrawElementsType.UnsignedShort);
            }
            else
                DrawWithCustomData(vertices, geometry.CustomData.Slice(first * 2, count * 2));
        }
    }

    private void DrawWithCustomData(ReadOnlySpan<DynamicVertex> vertices, ReadOnlySpan<Vector4> data)
    {
        GL gl = Device.Api;
        int offset = Math.Max(BlockDistance, vertices.Length * sizeof(DynamicVertex));
        int size = offset + data.Length * sizeof(Vector4);
        gl.BufferData(BufferTargetARB.ArrayBuffer, (nuint)size, null, BufferUsageARB.StreamDraw);
        gl.BufferSubData(BufferTargetARB.ArrayBuffer, 0, vertices);
        gl.BufferSubData(BufferTargetARB.ArrayBuffer, offset, data);
        Attribute(5, 4, VertexAttribPointerType.Float, 2 * sizeof(Vector4), offset);
        Attribute(6, 4, VertexAttribPointerType.Float, 2 * sizeof(Vector4), offset + sizeof(Vector4));
        DrawTriangles(0, vertices.Length / 4 * 6, DrawElementsType.UnsignedShort);
        gl.DisableVertexAttribArray(5);
        gl.DisableVertexAttribArray(6);
    }
}
