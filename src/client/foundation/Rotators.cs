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

/// <summary>Turns an object about the vertical axis, by 100 degrees a second.</summary>
public sealed class Rotate : ScriptComponent
{
    private Vector3 angles;

    protected override void WhenStarted() => angles = Node.EulerAngles;

    protected override void EachFrame()
    {
        angles.Y += Time.Delta * 100f;
        Node.EulerAngles = angles;
    }
}
