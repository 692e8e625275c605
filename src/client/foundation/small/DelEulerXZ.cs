/// <summary>Keeps an object upright: only its turn about the vertical axis stays.</summary>
public sealed class DelEulerXZ : ScriptComponent
{
    private Vector3 angles;

    protected override void WhenStarted() => EachLateFrame();

    protected override void EachLateFrame()
    {
        angles = new(0f, Node.EulerAngles.Y, 0f);
        Node.EulerAngles = angles;
    }
}
