/// <summary>Moves a panel.</summary>
public class GliderPosition : Glider<Vector2>
{
    /// <summary>Unused here, but scripts can access it.</summary>
    public Vector2 StartPosition;
    public Vector2 DeltaForm;
    public Vector2 DeltaTo;
    public Vector2 Form;
    public Vector2 To;
    public RectNode? myRectTransform;

    protected override Vector2 Start => Form;
    protected override Vector2 End => To;
    protected override Vector2 Value
    {
        get => Rect()!.AnchoredPosition;
        set => Rect()!.AnchoredPosition = value;
    }

    private RectNode? Rect()
    {
        if (myRectTransform == null)
            myRectTransform = Node as RectNode;
        return myRectTransform;
    }

    public override void PlayForward()
    {
        if (Rect() != null)
            base.PlayForward();
    }

    public override void PlayReverse()
    {
        if (Rect() != null)
            base.PlayReverse();
    }
}
