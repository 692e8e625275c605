namespace VQ.UI;

/// <summary>
/// Sprite quads as four parallel lists with one entry per corner. Instances are pooled; call <see cref="Reset"/> before
/// using one.
/// </summary>
public class MeshInfo
{
    /// <summary>Positions in the local space of the text, or in that of the sprite graphic once merged.</summary>
    public List<Vector3> Vertices = null!;
    public List<Vector2> UVs = null!;

    /// <summary>The frame count and frame rate of the sprite.</summary>
    public List<Vector2> AmountAndSpeed = null!;

    /// <summary>Identifies the corner of the quad for the shader.</summary>
    public List<Vector3> LeftOrRight = null!;
    public bool listsInitalized;
    public bool visable = true;

    /// <summary>Where the text's rectangle was, in the manager's space, when the quads were last merged.</summary>
    internal (Vector3 Min, Vector3 Max) MergedAt;

    /// <summary>Takes the lists from their pools if necessary, and empties them.</summary>
    public void Reset()
    {
        if (!listsInitalized)
        {
            Vertices = ListPool<Vector3>.Get();
            UVs = ListPool<Vector2>.Get();
            AmountAndSpeed = ListPool<Vector2>.Get();
            LeftOrRight = ListPool<Vector3>.Get();
            listsInitalized = true;
        }
        Clear();
    }

    public void Clear()
    {
        if (!listsInitalized)
            return;
        Vertices.Clear();
        UVs.Clear();
        AmountAndSpeed.Clear();
        LeftOrRight.Clear();
    }

    internal void Append(MeshInfo other, Matrix4x4 transform)
    {
        foreach (Vector3 corner in other.Vertices)
            Vertices.Add(transform.MultiplyPoint3x4(corner));
        UVs.AddRange(other.UVs);
        AmountAndSpeed.AddRange(other.AmountAndSpeed);
        LeftOrRight.AddRange(other.LeftOrRight);
    }

    /// <summary>Returns the lists and this object to their pools.</summary>
    public void Release()
    {
        if (!listsInitalized)
            return;
        ListPool<Vector3>.Release(Vertices);
        ListPool<Vector2>.Release(UVs);
        ListPool<Vector2>.Release(AmountAndSpeed);
        ListPool<Vector3>.Release(LeftOrRight);
        Vertices = LeftOrRight = null!;
        UVs = AmountAndSpeed = null!;
        listsInitalized = false;
        Pool<MeshInfo>.Release(this);
    }
}
