using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Stage.Graphics.Gl;

/// <summary>The GPU buffers of a canvas. Only the changed range is uploaded.</summary>
internal sealed unsafe class GlCanvas : GlGeometry
{
    private int vertexRoom;
    private int indexRoom;

    public GlCanvas(GlDevice device)
        : base(device)
    {
        int stride = sizeof(UiVertex);
        int At(string field) => (int)Marshal.OffsetOf<UiVertex>(field);
        Attribute(0, 3, VertexAttribPointerType.Float, stride, At(nameof(UiVertex.Position)));
        Attribute(1, 3, VertexAttribPointerType.Float, stride, At(nameof(UiVertex.Normal)));
        Attribute(2, 4, VertexAttribPointerType.Float, stride, At(nameof(UiVertex.Tangent)));
        Attribute(3, 4, VertexAttribPointerType.UnsignedByte, stride, At(nameof(UiVertex.Color)));
        Attribute(4, 4, VertexAttribPointerType.Float, stride, At(nameof(UiVertex.Uv0)));
        Attribute(5, 4, VertexAttribPointerType.Float, stride, At(nameof(UiVertex.Uv1)));
        Attribute(6, 4, VertexAttribPointerType.Float, stride, At(nameof(UiVertex.Uv2)));
        Attribute(7, 4, VertexAttribPointerType.Float, stride, At(nameof(UiVertex.Uv3)));
    }

    public void Draw(UiDrawing canvas, int firstIndex, int count)
    {
        UploadChanges(canvas);
        DrawTriangles(firstIndex * sizeof(int), count);
    }

    /// <summary>Binds the canvas's buffers and uploads what changed.</summary>
    private void UploadChanges(UiDrawing canvas)
    {
        GL gl = Device.Api;
        gl.BindVertexArray(Layout);
        if (vertexRoom == 0)
            canvas.Changed();
        int from = Math.Clamp(canvas.DirtyFrom, 0, canvas.VertexCount);
        int to = Math.Clamp(canvas.DirtyTo, 0, canvas.VertexCount);
        if (to > from)
        {
            gl.BindBuffer(BufferTargetARB.ArrayBuffer, Vertices);
            if (canvas.VertexCount > vertexRoom)
            {
                vertexRoom = canvas.Vertices.Length;
                from = 0;
                to = canvas.VertexCount;
                Reserve(BufferTargetARB.ArrayBuffer, vertexRoom * sizeof(UiVertex));
            }
            fixed (UiVertex* vertices = canvas.Vertices)
                gl.BufferSubData(
                    BufferTargetARB.ArrayBuffer,
                    from * sizeof(UiVertex),
                    (nuint)((to - from) * sizeof(UiVertex)),
                    vertices + from
                );
        }
        if (canvas.IndicesAreOld)
        {
            if (canvas.IndexCount > indexRoom)
                Reserve(BufferTargetARB.ElementArrayBuffer, (indexRoom = canvas.Indices.Length) * sizeof(int));
            fixed (int* indices = canvas.Indices)
                gl.BufferSubData(
                    BufferTargetARB.ElementArrayBuffer,
                    0,
                    (nuint)(canvas.IndexCount * sizeof(int)),
                    indices
                );
        }
        canvas.DirtyFrom = int.MaxValue;
        canvas.DirtyTo = 0;
        canvas.IndicesAreOld = false;
    }

    private void Reserve(BufferTargetARB target, int bytes) =>
        Device.Api.BufferData(target, (nuint)bytes, null, BufferUsageARB.DynamicDraw);
}
