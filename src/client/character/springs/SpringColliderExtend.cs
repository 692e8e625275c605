namespace Ribbon;

/// <summary>A row of spheres from a bone towards its first child, which keep the tips of spring bones out.</summary>
public class SpringColliderExtend : ScriptComponent
{
    public float _Radius = 0.5f;
    public int _Count = 1;

    /// <summary>The distance from one sphere to the next.</summary>
    public float _ColliderDis = 1f;

    /// <summary>The distance from the bone to the first sphere. The bone's scale applies to it twice.</summary>
    public float _AxisOffset;

    /// <summary>The centre of a sphere in world space; zero for one beyond the last.</summary>
    public Vector3 GetColliderPos(int nIndex)
    {
        var (first, spacing) = Row();
        if (nIndex <= 0)
            return first;
        return nIndex < _Count ? first + spacing * nIndex : Vector3.Zero;
    }

    /// <summary>On a bone without a child, all spheres lie at the bone.</summary>
    internal (Vector3 First, Vector3 Spacing) Row()
    {
        Vector3 origin = Node.Position;
        if (Node.ChildCount == 0)
            return (origin, Vector3.Zero);
        float scale = Node.TransformVector(Vector3.Right).Length;
        Vector3 direction = (Node.GetChild(0).Position - origin).Normalized;
        return (origin + direction * (_AxisOffset * scale * scale), direction * (_ColliderDis * scale));
    }
}
