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
        to.WriteArray(mesh.Vertices);
        to.WriteArray(mesh.Normals);
        to.WriteArray(mesh.Tangents);
        to.WriteArray(mesh.Colors);
        to.WriteArray(mesh.Uv);
        to.WriteArray(mesh.Uv2);
        to.WriteArray(mesh.BoneWeights);
        to.WriteArray(mesh.BindPoses);
        to.Write7BitEncodedInt(mesh.BlendShapes.Length);
        foreach (BlendShape shape in mesh.BlendShapes)
        {
            to.Write(shape.Name);
            to.WriteArray(shape.Vertices);
            to.WriteArray(shape.Normals);
        }
        to.Write7BitEncodedInt(mesh.SubMeshCount);
        for (int i = 0; i < mesh.SubMeshCount; i++)
            to.WriteArray(mesh.GetIndices(i));
        // Few meshes have these. They come last and may be missing, so that the files of the others are as before.
        if (mesh.Uv3.Length > 0 || mesh.Uv4.Length > 0)
        {
            to.WriteArray(mesh.Uv3);
            to.WriteArray(mesh.Uv4);
        }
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
        mesh.Vertices = from.ReadArray<Vector3>();
        mesh.Normals = from.ReadArray<Vector3>();
        mesh.Tangents = from.ReadArray<Vector4>();
        mesh.Colors = from.ReadArray<Color32>();
        mesh.Uv = from.ReadArray<Vector4>();
        mesh.Uv2 = from.ReadArray<Vector4>();
        mesh.BoneWeights = from.ReadArray<BoneWeight>();
        mesh.BindPoses = from.ReadArray<Matrix4x4>();
        mesh.BlendShapes = new BlendShape[from.ReadCount(3)];
        for (int i = 0; i < mesh.BlendShapes.Length; i++)
            mesh.BlendShapes[i] = new()
            {
                Name = from.ReadString(),
                Vertices = from.ReadArray<Vector3>(),
                Normals = from.ReadArray<Vector3>(),
            };
        int parts = from.ReadCount();
        for (int i = 0; i < parts; i++)
            mesh.SetTriangles(from.ReadArray<int>(), i);
        if (from.BaseStream.Position < from.BaseStream.Length)
            (mesh.Uv3, mesh.Uv4) = (from.ReadArray<Vector4>(), from.ReadArray<Vector4>());
        return mesh;
    }
}
