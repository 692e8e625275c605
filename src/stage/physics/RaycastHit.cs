namespace Stage;

/// <summary>Where a ray or a swept shape met a collider.</summary>
public readonly struct RaycastHit
{
    /// <summary>Null if nothing was hit.</summary>
    public Collider? Collider { get; internal init; }
    public Vector3 Point { get; internal init; }
    public Vector3 Normal { get; internal init; }

    /// <summary>How far the ray or the shape travelled.</summary>
    public float Distance { get; internal init; }

    /// <summary>The triangle of a mesh or terrain, counted through all sub-meshes; -1 for other colliders.</summary>
    public int TriangleIndex { get; internal init; }

    /// <summary>The mesh's first texture coordinate, or the position across a terrain from 0 to 1.</summary>
    public Vector2 TextureCoord { get; internal init; }

    public RigidBody? Body => Collider != null ? Collider.AttachedBody : null;
    public SceneNode? Node => Collider != null ? Collider.Node : null;
}
