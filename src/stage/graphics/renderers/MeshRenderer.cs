using Stage.Graphics;

namespace Stage;

/// <summary>Draws the mesh of the object's <see cref="MeshFilter"/>.</summary>
public sealed class MeshRenderer : Renderer
{
    private MeshFilter? filter;

    internal Mesh? Mesh
    {
        get
        {
            if (filter == null)
                filter = GetComponent<MeshFilter>();
            return filter == null ? null : filter.SharedMesh;
        }
    }

    public override Bounds Bounds
    {
        get
        {
            Mesh? mesh = Mesh;
            return mesh == null ? new(Node.Position, Vector3.Zero) : mesh.Bounds.Transformed(Node.LocalToWorld);
        }
    }

    internal override Bounds BoundsOf(int subMesh)
    {
        Mesh? mesh = Mesh;
        return mesh == null ? Bounds : mesh.BoundsOf(subMesh).Transformed(Node.LocalToWorld);
    }

    internal override int SubMeshCount => Mesh == null ? 1 : Mesh.SubMeshCount;

    internal override bool Fill(ref DrawCall call, Camera? camera)
    {
        call.Mesh = Mesh;
        call.Matrix = Node.LocalToWorld;
        return call.Mesh != null;
    }
}
