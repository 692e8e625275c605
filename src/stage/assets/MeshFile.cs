using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;
using Stage.Content;

namespace Stage.Assets;

/// <summary>The binary format of a mesh, which stores its arrays in their memory layout.</summary>
internal static class MeshFile
{
    public static byte[] Write(Mesh mesh)
    {
        using MemoryStream bytes = new();
        using BinaryWriter to = new(bytes, Encoding.UTF8);
        Write(to, mesh.Vertices);
        Write(to, mesh.Normals);
        Write(to, mesh.Tangents);
        Write(to, mesh.Colors);
        Write(to, mesh.Uv);
        Write(to, mesh.Uv2);
        Write(to, mesh.BoneWeights);
        Write(to, mesh.BindPoses);
        to.Write7BitEncodedInt(mesh.BlendShapes.Length);
        foreach (BlendShape shape in mesh.BlendShapes)
        {
            to.Write(shape.Name);
            Write(to, shape.Vertices);
            Write(to, shape.Normals);
        }
        to.Write7BitEncodedInt(mesh.SubMeshCount);
        for (int i = 0; i < mesh.SubMeshCount; i++)
            Write(to, mesh.GetTriangles(i));
        to.Flush();
        return bytes.ToArray();
    }

    /// <summary>Empty input yields an empty mesh, which authored fields may then fill.</summary>
    public static Mesh Read(string name, byte[] bytes)
    {
        Mesh mesh = new() { Name = name };
        if (bytes.Length == 0)
            return mesh;
        BinaryReader from = new(new MemoryStream(bytes), Encoding.UTF8);
        mesh.Vertices = Read<Vector3>(from);
        mesh.Normals = Read<Vector3>(from);
        mesh.Tangents = Read<Vector4>(from);
        mesh.Colors = Read<Color32>(from);
        mesh.Uv = Read<Vector4>(from);
        mesh.Uv2 = Read<Vector4>(from);
        mesh.BoneWeights = Read<BoneWeight>(from);
        mesh.BindPoses = Read<Matrix4x4>(from);
        mesh.BlendShapes = new BlendShape[from.ReadCount(3)];
        for (int i = 0; i < mesh.BlendShapes.Length; i++)
            mesh.BlendShapes[i] = new()
            {
                Name = from.ReadString(),
                Vertices = Read<Vector3>(from),
                Normals = Read<Vector3>(from),
            };
        int parts = from.ReadCount();
        for (int i = 0; i < parts; i++)
            mesh.SetTriangles(Read<int>(from), i);
        return mesh;
    }

    private static void Write<T>(BinaryWriter to, T[] values)
        where T : unmanaged
    {
        to.Write7BitEncodedInt(values.Length);
        to.Write(MemoryMarshal.AsBytes(values.AsSpan()));
    }

    private static T[] Read<T>(BinaryReader from)
        where T : unmanaged
    {
        T[] values = new T[from.ReadCount(Unsafe.SizeOf<T>())];
        from.BaseStream.ReadExactly(MemoryMarshal.AsBytes(values.AsSpan()));
        return values;
    }
}
