namespace AreaTrigger;

/// <summary>The space above a collider, as far as it lies within a bounding box.</summary>
[TriggerType(ETriggerType.Polygon2D)]
public class TriggerPolygon : TriggerBase
{
    private const float LongestRay = 1000f;

    public Collider? m_Collider;
    public Vector3 m_RangeSize = Vector3.One;

    /// <summary>The number of the layer to which the collider is moved; it is not a mask.</summary>
    public int m_ColliderLayerMask = 15;

    private Bounds bounds;

    public TriggerPolygon() => m_Type = ETriggerType.Polygon2D;

    public override void InitTrigger(Vector3 center)
    {
        base.InitTrigger(center);
        bounds = new(center, m_RangeSize);
        if (m_Collider != null)
            m_Collider.Owner.Layer = m_ColliderLayerMask;
    }

    public override bool IsTriggered(Vector3 point)
    {
        float reach = m_IgnoreY ? LongestRay : m_RangeSize.Y;
        return bounds.Contains(Project(point))
            && Physics.Raycast(new Ray(point, -Vector3.Up), out RaycastHit hit, reach, 1 << m_ColliderLayerMask)
            && hit.Collider == m_Collider;
    }
}
