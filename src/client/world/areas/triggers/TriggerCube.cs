namespace AreaTrigger;

/// <summary>A box along the world's axes. Its faces count as inside.</summary>
[TriggerType(ETriggerType.Cube)]
public class TriggerCube : TriggerBase
{
    public Vector3 m_CubeSize = Vector3.One;

    private Bounds bounds;

    public TriggerCube() => m_Type = ETriggerType.Cube;

    public override void InitTrigger(Vector3 center)
    {
        base.InitTrigger(center);
        bounds = new(center, m_CubeSize);
    }

    public override bool IsTriggered(Vector3 point) => bounds.Contains(Project(point));
}
