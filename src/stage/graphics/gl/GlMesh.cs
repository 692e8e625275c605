using Silk.NET.OpenGL;

namespace Stage.Graphics.Gl;

/// <summary>A mesh on the GPU, copied again as a whole when it changes.</summary>
internal sealed unsafe class GlMesh(GlDevice device) : GlGeometry(device)
{
    private int version = -1;
    private int[] starts = [], counts = [];

    public void Draw(Mesh mesh, int subMesh)
    {
        if (!Follow(mesh)) Device.Api.BindVertexArray(Layout);
        // A material beyond the last sub-mesh draws that one again: outlines stand on it.
        int part = Math.Min(subMesh, counts.Length - 1);
        if (counts[part] > 0) Device.Api.DrawElements(PrimitiveType.Triangles, (uint)counts[part], DrawElementsType.UnsignedInt, (void*)(starts[part] * sizeof(int)));
    }

    /// <summary>Copies the mesh again when it changed; false when it did not.</summary>
    public bool Follow(Mesh mesh)
    {
        if (version == mesh.Version) return false;
        Upload(mesh);
        version = mesh.Version;
        return true;
    }

    private void Upload(Mesh mesh)
    {
        GL gl = Device.Api;
        Bind();
        int count = mesh.VertexCount, size = 0;
        // One block after the other, each only when the mesh has it.
        List<(uint Place, int Parts, VertexAttribPointerType Type, int Bytes, Action<int> Fill)> blocks = [];
        void block<T>(uint place, T[] values, int parts, VertexAttribPointerType type = VertexAttribPointerType.Float) where T : unmanaged
        {
            if (values.Length < count || count == 0) { gl.DisableVertexAttribArray(place); return; }
            blocks.Add((place, parts, type, sizeof(T), offset => { fixed (T* from = values) gl.BufferSubData(BufferTargetARB.ArrayBuffer, offset, (nuint)(sizeof(T) * count), from); }));
            size += sizeof(T) * count;
        }
        block(0, mesh.Vertices, 3);
        block(1, mesh.Normals, 3);
        block(2, mesh.Tangents, 4);
        block(3, mesh.Colors, 4, VertexAttribPointerType.UnsignedByte);
        block(4, mesh.Uv, 4);
        block(5, mesh.Uv2, 4);
        block(8, mesh.BoneWeights, 4, VertexAttribPointerType.UnsignedShort);
        gl.BufferData(BufferTargetARB.ArrayBuffer, (nuint)size, null, version < 0 ? BufferUsageARB.StaticDraw : BufferUsageARB.DynamicDraw);
        int offset = 0;
        foreach (var (place, parts, type, bytes, fill) in blocks)
        {
            fill(offset);
            Attribute(place, parts, type, bytes, offset);
            if (place == 8) Attribute(9, 4, VertexAttribPointerType.Float, bytes, offset + 8); // the shares stand behind the numbers
            offset += bytes * count;
        }
        if (mesh.BoneWeights.Length < count) gl.DisableVertexAttribArray(9);

        int subMeshes = mesh.SubMeshCount, total = 0;
        (starts, counts) = (new int[subMeshes], new int[subMeshes]);
        for (int i = 0; i < subMeshes; i++)
        {
            // Content is not checked earlier, and drivers read beyond the end.
            bool isWhole = count > 0 ? !mesh.GetTriangles(i).AsSpan().ContainsAnyExceptInRange(0, count - 1) : mesh.GetTriangles(i).Length == 0;
            if (!isWhole) DebugLog.Error($"The mesh {mesh.Name} names vertices that it does not have; its part {i} is not drawn.");
            starts[i] = total;
            total += counts[i] = isWhole ? mesh.GetTriangles(i).Length : 0;
        }
        gl.BufferData(BufferTargetARB.ElementArrayBuffer, (nuint)(total * sizeof(int)), null, BufferUsageARB.StaticDraw);
        for (int i = 0; i < subMeshes; i++)
            if (counts[i] > 0) fixed (int* from = mesh.GetTriangles(i)) gl.BufferSubData(BufferTargetARB.ElementArrayBuffer, starts[i] * sizeof(int), (nuint)(counts[i] * sizeof(int)), from);
    }
}
