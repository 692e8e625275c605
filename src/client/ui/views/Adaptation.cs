using System.Collections;
using Stage.UI;

/// <summary>Gives back the height that a taller reference takes away, once, at the end of the first frame.</summary>
[Requires(typeof(RectNode))]
public class VQ_Stretch : ScriptComponent
{
    private const float DesignHeight = 1080f;

    public RectNode? reference;

    protected override void WhenStarted() => StartRoutine(Fit());

    private IEnumerator Fit()
    {
        yield return new WaitForEndOfFrame();
        if (reference == null) yield break;
        RectNode rect = (RectNode)Node;
        float height = rect.SizeDelta.Y - (reference.Rect.Height - DesignHeight) / 2f;
        rect.SizeDelta = rect.SizeDelta with { Y = height };
        rect.AnchoredPosition = rect.AnchoredPosition with { Y = height / 2f };
    }
}

/// <summary>A picture of fixed proportions that covers the screen.</summary>
public class VQ_AutoAdapation : ScriptComponent
{
    public float ratio = 1.7777778f;

    protected override void WhenCreated()
    {
        if (Node is not RectNode rect) return;
        float screen = (float)Screen.Width / Screen.Height;
        (rect.AnchorMin, rect.AnchorMax, rect.SizeDelta) = ratio <= screen
            ? (new(0f, 0.5f), new(1f, 0.5f), new(0f, screen * 1080f / ratio))
            : (new Vector2(0.5f, 0f), new Vector2(0.5f, 1f), new Vector2(ratio * 1920f / screen, 0f));
    }
}

/// <summary>Marks the side of the screen's cut-out.</summary>
public class VQ_HairWindow : ScriptComponent
{
    public SceneObject? Offset;
    public Image? LeftHair, RightHair;
    [Authored] private bool showHair, rightSide;

    [NotAuthored]
    public bool ShowHair
    {
        get => showHair;
        set
        {
            showHair = value;
            if (Offset != null) Offset.SetActive(value);
            if (value) RightSide = rightSide;
        }
    }

    /// <summary>Shows only while the marker does.</summary>
    [NotAuthored]
    public bool RightSide
    {
        get => rightSide;
        set
        {
            rightSide = value;
            if (Offset == null || !Offset.ActiveSelf) return;
            if (LeftHair != null) LeftHair.Owner.SetActive(!value);
            if (RightHair != null) RightHair.Owner.SetActive(value);
        }
    }
}
