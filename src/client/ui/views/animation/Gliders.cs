/// <summary>Fades a panel with all that is on it.</summary>
public class GliderAlpha : Glider<float>
{
    public float startAlpha, endAlpha;
    public CanvasGroup? canvasGroup;

    protected override float Start => startAlpha;
    protected override float End => endAlpha;
    protected override float Value { get => Group().Alpha; set => Group().Alpha = value; }

    protected override void WhenCreated()
    {
        canvasGroup = null;
        Group();
    }

    /// <summary>A view may play the animation of a panel that was never shown.</summary>
    private CanvasGroup Group()
    {
        if (canvasGroup != null) return canvasGroup;
        canvasGroup = GetComponent<CanvasGroup>();
        if (canvasGroup == null) canvasGroup = Owner.AddComponent<CanvasGroup>();
        (canvasGroup.Interactable, canvasGroup.BlocksRaycasts, canvasGroup.IgnoreParentGroups) = (true, true, false);
        return canvasGroup;
    }
}

/// <summary>Moves a panel.</summary>
public class GliderPosition : Glider<Vector2>
{
    /// <summary>Kept for scripts.</summary>
    public Vector2 StartPosition, DeltaForm, DeltaTo;
    public Vector2 Form, To;
    public RectNode? myRectTransform;

    protected override Vector2 Start => Form;
    protected override Vector2 End => To;
    protected override Vector2 Value { get => Rect()!.AnchoredPosition; set => Rect()!.AnchoredPosition = value; }

    private RectNode? Rect()
    {
        if (myRectTransform == null) myRectTransform = Node as RectNode;
        return myRectTransform;
    }

    public override void PlayForward()
    {
        if (Rect() != null) base.PlayForward();
    }

    public override void PlayReverse()
    {
        if (Rect() != null) base.PlayReverse();
    }
}

/// <summary>Turns a panel, angle by angle: 0 to 360 is one turn.</summary>
public class GliderRotation : Glider<Vector3>
{
    public Vector3 startRotation, endRotation;

    protected override Vector3 Start => startRotation;
    protected override Vector3 End => endRotation;
    protected override Vector3 Value { get => Node.LocalEulerAngles; set => Node.LocalEulerAngles = value; }
}

/// <summary>Grows or shrinks a panel.</summary>
public class GliderScale : Glider<Vector3>
{
    public Vector3 formScale, toScale;

    protected override Vector3 Start => formScale;
    protected override Vector3 End => toScale;
    protected override Vector3 Value { get => Node.LocalScale; set => Node.LocalScale = value; }
}
