namespace AreaTrigger;

public enum ETriggerType
{
    None,
    Cube,
    Sphere,
    Polygon2D,
}

/// <summary>
/// The shape of an area trigger. It stores its position, so each controller needs an asset of its own.
/// </summary>
public class TriggerBase : DataAsset
{
    public ETriggerType m_Type;

    /// <summary>If true, the shape is tested in the horizontal plane only.</summary>
    public bool m_IgnoreY = true;
    public Vector3 m_Center;

    public virtual void InitTrigger(Vector3 center) => m_Center = center;

    public virtual bool IsTriggered(Vector3 point) => true;

    /// <summary>Returns the point, moved to the centre's height if heights are ignored.</summary>
    protected Vector3 Project(Vector3 point) => m_IgnoreY ? point with { Y = m_Center.Y } : point;
}
