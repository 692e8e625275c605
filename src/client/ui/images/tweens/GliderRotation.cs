/// <summary>Rotates a panel by interpolating Euler angles, so 0 to 360 is a full turn.</summary>
public class GliderRotation : Glider<Vector3>
{
    public Vector3 startRotation;
    public Vector3 endRotation;

    protected override Vector3 Start => startRotation;
    protected override Vector3 End => endRotation;
    protected override Vector3 Value
    {
        get => Node.LocalEulerAngles;
        set => Node.LocalEulerAngles = value;
    }
}
