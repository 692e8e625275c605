/// <summary>Fades a panel with all that is on it.</summary>
public class GliderAlpha : Glider<float>
{
    public float startAlpha;
    public float endAlpha;
    public CanvasGroup? canvasGroup;

    protected override float Start => startAlpha;
    protected override float End => endAlpha;
    protected override float Value
    {
        get => Group().Alpha;
        set => Group().Alpha = value;
    }

    protected override void WhenCreated()
    {
        canvasGroup = null;
        Group();
    }

    /// <summary>Gets the canvas group lazily, because a view can animate a panel that has never been active.</summary>
    private CanvasGroup Group()
    {
        if (canvasGroup != null)
            return canvasGroup;
        canvasGroup = GetComponent<CanvasGroup>();
        if (canvasGroup == null)
            canvasGroup = Owner.AddComponent<CanvasGroup>();
        canvasGroup.Interactable = true;
        canvasGroup.BlocksRaycasts = true;
        canvasGroup.IgnoreParentGroups = false;
        return canvasGroup;
    }
}
