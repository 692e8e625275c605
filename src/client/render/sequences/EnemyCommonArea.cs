namespace CustomPSCtrl;

/// <summary>Marks an enemy area for the authoring tools. It removes itself as soon as it is enabled.</summary>
public class EnemyCommonArea : ScriptComponent
{
    protected override void WhenEnabled() => Destroy(this);
}
