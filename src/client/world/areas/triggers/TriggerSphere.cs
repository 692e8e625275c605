namespace AreaTrigger;

/// <summary>A sphere, or an upright cylinder without ends if heights are ignored.</summary>
[TriggerType(ETriggerType.Sphere)]
public class TriggerSphere : TriggerBase
{
    public float m_Radius = 1f;

    public TriggerSphere() => m_Type = ETriggerType.Sphere;

    public override bool IsTriggered(Vector3 point) => Vector3.Distance(Project(point), m_Center) <= m_Radius;
}
