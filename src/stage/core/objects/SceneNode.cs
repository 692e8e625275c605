/*
 * Stores a node's placement relative to its parent and derives world values from it on demand.
 * Setters for world position, rotation and directions convert to local values, and those setters
 * call Moved, which marks the cached world matrix dirty here and below. Nothing is recomputed
 * until LocalToWorld is read, which first brings the ancestors' matrices up to date. Code that
 * writes the local fields directly must invalidate the matrix itself.
 */
namespace Stage;

/// <summary>
/// The transform of a scene object: its position, rotation and scale relative to its parent, and its children.
/// </summary>
public partial class SceneNode : Component
{
    private Vector3 localPosition;
    private Quaternion localRotation = Quaternion.Identity;
    private Vector3 localScale = Vector3.One;
    private Matrix4x4 localToWorld = Matrix4x4.Identity;
    /// <summary>
    /// While this is true, localToWorld is stale and must be read through LocalToWorld. A valid
    /// node has valid ancestors, since computing its matrix reads the parent's; so below a dirty
    /// node all are dirty.
    /// </summary>
    private bool matrixIsDirty = true;
    private int matrixVersion;

    internal SceneNode() { }

    /// <summary>Something moved, turned or scaled this node since the flag was last cleared.</summary>
    [NotAuthored]
    public bool HasChanged
    {
        get;
        set
        {
            field = value;
            if (!value)
                _ = LocalToWorld; // an ancestor's move only reaches nodes whose cached matrix is valid
        }
    } = true;

    public virtual Vector3 LocalPosition
    {
        get => localPosition;
        set
        {
            localPosition = value;
            Moved();
        }
    }
    public Quaternion LocalRotation
    {
        get => localRotation;
        set
        {
            localRotation = value;
            Moved();
        }
    }
    public Vector3 LocalScale
    {
        get => localScale;
        set
        {
            localScale = value;
            Moved();
        }
    }

    [NotAuthored]
    public Vector3 LocalEulerAngles
    {
        get => localRotation.EulerAngles;
        set => LocalRotation = Quaternion.Euler(value);
    }

    [NotAuthored]
    public Vector3 Position
    {
        // Uses the LocalPosition property rather than the field, so an override in a derived class
        // counts here and in the matrix.
        get => parent == null ? LocalPosition : parent.LocalToWorld.MultiplyPoint3x4(LocalPosition);
        set => LocalPosition = parent == null ? value : parent.WorldToLocal.MultiplyPoint3x4(value);
    }

    [NotAuthored]
    public Quaternion Rotation
    {
        get => parent == null ? localRotation : parent.Rotation.Normalized * localRotation.Normalized;
        // Solves parent rotation * local rotation = value for the local one.
        set => LocalRotation = parent == null ? value : parent.Rotation.Inverse * value;
    }

    [NotAuthored]
    public Vector3 EulerAngles
    {
        get => Rotation.EulerAngles;
        set => Rotation = Quaternion.Euler(value);
    }

    /// <summary>
    /// The scale in world space. It is an approximation when rotated, scaled ancestors shear the node.
    /// </summary>
    public Vector3 WorldScale
    {
        get
        {
            if (parent == null)
                return localScale;
            // Multiplying by the inverse world rotation takes the turn out and leaves the scale on
            // the diagonal. A node scaled (2, 1, 1) under a root with scale 3 gives (6, 3, 3).
            Matrix4x4 unturned = LocalToWorld * Matrix4x4.Rotate(Rotation.Inverse);
            return new(unturned[0, 0], unturned[1, 1], unturned[2, 2]);
        }
    }

    // Setting an axis turns the node so that the axis points that way.
    [NotAuthored]
    public Vector3 Right
    {
        get => Rotation.Normalized * Vector3.Right;
        set => Rotation = Quaternion.FromToRotation(Vector3.Right, value);
    }

    [NotAuthored]
    public Vector3 Up
    {
        get => Rotation.Normalized * Vector3.Up;
        set => Rotation = Quaternion.FromToRotation(Vector3.Up, value);
    }

    [NotAuthored]
    public Vector3 Forward
    {
        get => Rotation.Normalized * Vector3.Forward;
        set => Rotation = Quaternion.LookRotation(value);
    }

    public Matrix4x4 LocalToWorld
    {
        get
        {
            if (matrixIsDirty)
            {
                Matrix4x4 local = Matrix4x4.Trs(LocalPosition, localRotation, localScale);
                // The parent's getter refreshes its own matrix first, so this recursion climbs
                // until it meets a valid ancestor or the root.
                localToWorld = parent == null ? local : local * parent.LocalToWorld;
                matrixIsDirty = false;
                matrixVersion++;
            }
            return localToWorld;
        }
    }

    /// <summary>
    /// Updates the cached world matrix and returns a version number that changes whenever the node moves.
    /// </summary>
    internal int FreshMatrixVersion()
    {
        // The version only advances when the matrix is recomputed, so a pending move must be
        // applied first. Two moves after version 3 give 4, and asking again still gives 4.
        if (matrixIsDirty)
            _ = LocalToWorld;
        return matrixVersion;
    }

    /// <summary>
    /// Inverted anew on each read; only LocalToWorld is cached.
    /// </summary>
    public Matrix4x4 WorldToLocal => LocalToWorld.Inverse;

    /// <summary>
    /// Call this after any change to the local values or the parent. If the matrix is already dirty
    /// the walk down is skipped, so PlacementChanged is raised once for several moves until the
    /// matrix is read again.
    /// </summary>
    private protected void Moved()
    {
        HasChanged = true;
        if (!matrixIsDirty)
            InvalidateMatrix();
    }

    private void InvalidateMatrix()
    {
        matrixIsDirty = true;
        Owner.PlacementChanged?.Invoke();
        foreach (SceneNode child in children)
        {
            // The flag is set even on a child whose matrix is dirty, but the walk does not go
            // below such a child. That is why clearing HasChanged refreshes the matrix.
            child.HasChanged = true;
            if (!child.matrixIsDirty)
                child.InvalidateMatrix();
        }
    }

    public Vector3 TransformPoint(Vector3 p) => LocalToWorld.MultiplyPoint3x4(p);

    public Vector3 InverseTransformPoint(Vector3 p) => WorldToLocal.MultiplyPoint3x4(p);

    public Vector3 TransformVector(Vector3 v) => LocalToWorld.MultiplyVector(v);

    public Vector3 InverseTransformVector(Vector3 v) => WorldToLocal.MultiplyVector(v);

    /// <summary>
    /// Only turns the vector, so its length is kept whatever the scale; TransformVector applies the
    /// scale as well.
    /// </summary>
    public Vector3 TransformDirection(Vector3 d) => Rotation.Normalized * d;

    public Vector3 InverseTransformDirection(Vector3 d) => Rotation.Inverse * d;

    /// <summary>
    /// The order does not matter, since each setter depends on the parent and not on this node's
    /// other value.
    /// </summary>
    public void SetPositionAndRotation(Vector3 position, Quaternion rotation) =>
        (Position, Rotation) = (position, rotation);

    /// <summary>
    /// A local move follows the node's axes but is measured in world units: 1 along an axis moves
    /// it by 1 even if the node is scaled by 5.
    /// </summary>
    public void Translate(Vector3 by, Space space = Space.Self) =>
        Position += space == Space.Self ? TransformDirection(by) : by;

    public void Translate(float x, float y, float z, Space space = Space.Self) =>
        Translate(new Vector3(x, y, z), space);

    public void Rotate(Vector3 degrees, Space space = Space.Self) => Turn(Quaternion.Euler(degrees), space);

    public void Rotate(float x, float y, float z, Space space = Space.Self) => Turn(Quaternion.Euler(x, y, z), space);

    public void Rotate(Vector3 axis, float degrees, Space space = Space.Self) =>
        Turn(Quaternion.AngleAxis(degrees, axis), space);

    private void Turn(Quaternion by, Space space)
    {
        // Multiplying on the right turns about the node's own axes, on the left about the world's.
        if (space == Space.Self)
            LocalRotation = localRotation.Normalized * by;
        else
            Rotation = by * Rotation.Normalized;
    }

    public void RotateAround(Vector3 point, Vector3 axis, float degrees)
    {
        Quaternion turn = Quaternion.AngleAxis(degrees, axis);
        // Turns the offset from the point, then the node by the same angle, so it keeps the same
        // side towards the point. At (2, 0, 0), half a turn about the up axis through the origin
        // leads to (-2, 0, 0).
        Position = point + turn * (Position - point);
        Turn(turn, Space.World);
    }

    public void LookAt(Vector3 point) => LookAt(point, Vector3.Up);

    public void LookAt(SceneNode? target) => LookAt(target, Vector3.Up);

    public void LookAt(SceneNode? target, Vector3 up)
    {
        if (target != null)
            LookAt(target.Position, up);
    }

    /// <summary>Turns the node towards a point. Does nothing if the point is the node's own position.</summary>
    public void LookAt(Vector3 point, Vector3 up)
    {
        Vector3 way = point - Position;
        if (way.Normalized != Vector3.Zero)
            Rotation = Quaternion.LookRotation(way, up);
    }

    /// <summary>Copies the local position, rotation and scale of another node.</summary>
    internal virtual void CopyPlacement(SceneNode other)
    {
        // Writes the fields directly so that one Moved call covers all three. This also bypasses
        // an overridden LocalPosition setter.
        localPosition = other.localPosition;
        localRotation = other.localRotation;
        localScale = other.localScale;
        Moved();
    }
}

/// <summary>The coordinate space of a movement: world or local.</summary>
public enum Space
{
    World,
    Self,
}
