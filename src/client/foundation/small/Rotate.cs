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
