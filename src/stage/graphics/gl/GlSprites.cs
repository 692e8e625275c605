using Silk.NET.OpenGL;

namespace Stage.Graphics.Gl;

/// <summary>The streaming vertex buffer for batched sprites.</summary>
internal sealed unsafe class GlSprites : GlGeometry
{
    public GlSprites(GlDevice device)
        : base(device)
    {
        Attribute(0, 3, VertexAttribPointerType.Float, sizeof(SpriteCorner), 0);
        Attribute(3, 4, VertexAttribPointerType.UnsignedByte, sizeof(SpriteCorner), sizeof(Vector3));
        Attribute(4, 2, VertexAttribPointerType.Float, sizeof(SpriteCorner), sizeof(Vector3) + sizeof(Color32));
        ReadOnlySpan<int> quad = [0, 1, 2, 0, 2, 3];
        ushort[] indices = new ushort[SpriteBatch.Most * 6];
        for (int i = 0; i < indices.Length; i++)
            indices[i] = (ushort)(i / 6 * 4 + quad[i % 6]);
        device.Api.BufferData<ushort>(BufferTargetARB.ElementArrayBuffer, indices, BufferUsageARB.StaticDraw);
    }

    public void Draw(ReadOnlySpan<SpriteCorner> corners)
    {
        Bind();
        for (int first = 0; first < corners.Length; first += SpriteBatch.Most * 4)
        {
            ReadOnlySpan<SpriteCorner> part = corners.Slice(
                first,
                Math.Min(SpriteBatch.Most * 4, corners.Length - first)
            );
            Device.Api.BufferData(BufferTargetARB.ArrayBuffer, part, BufferUsageARB.StreamDraw);
            Device.Api.DrawElements(
                PrimitiveType.Triangles,
                (uint)(part.Length / 4 * 6),
                DrawElementsType.UnsignedShort,
                null
            );
        }
    }
}
