/// <summary>Grows or shrinks a panel.</summary>
public class GliderScale : Glider<Vector3>
{
    public Vector3 formScale;
    public Vector3 toScale;

    protected override Vector3 Start => formScale;
    protected override Vector3 End => toScale;
    protected override Vector3 Value
    {
        get => Node.LocalScale;
        set => Node.LocalScale = value;
    }
}
