namespace Stage;

/// <summary>Holds the mesh that the object's <see cref="MeshRenderer"/> draws.</summary>
public sealed class MeshFilter : Component
{
    private bool ownsMesh;

    public Mesh? SharedMesh
    {
        get;
        set
        {
            field = value;
            ownsMesh = false;
        }
    }

    /// <summary>This object's own copy of the mesh, created on first access.</summary>
    [NotAuthored]
    public Mesh? Mesh
    {
        get
        {
            if (!ownsMesh && SharedMesh != null)
            {
                SharedMesh = Instantiate(SharedMesh);
                SharedMesh.Name += " (Instance)";
                ownsMesh = true;
            }
            return SharedMesh;
        }
        set => SharedMesh = value;
    }
}
