/// <summary>Keeps an object upright by removing all rotation except yaw.</summary>
public sealed class DelEulerXZ : ScriptComponent
{
    protected override void WhenStarted() => EachLateFrame();

    protected override void EachLateFrame() => Node.EulerAngles = new(0f, Node.EulerAngles.Y, 0f);
}
