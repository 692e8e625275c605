using Stage.UI;
using Tweening;

namespace VQ.UI;

/// <summary>
/// Scales a control down while it is pressed. The code that wires the control calls <see cref="Execute"/> and
/// <see cref="Rest"/>.
/// </summary>
public class VQ_ButtonScale : ScriptComponent
{
    private const float PressSeconds = 0.02f;
    private static readonly Vector3 PressedScale = new(0.92f, 0.92f, 1f);

    private TweenCallback? onScaleOver;
    private Tween? scaling;

    /// <summary>The current factor of <see cref="OriginalScale"/>.</summary>
    private Vector3 factor = Vector3.One;

    /// <summary>
    /// The scale that this component set last. Any other scale comes from an animation or a script.
    /// </summary>
    private Vector3? shownScale;

    /// <summary>The pivot to return to, and how far the control's position was shifted with its pivot.</summary>
    private (Vector2 Pivot, Vector3 Shift)? moved;

    /// <summary>The click sound for buttons on this object. Empty means the default sound.</summary>
    public string EventSound { get; set; } = "";
    public Ease ScaleAnimation { get; set; } = Ease.Linear;

    /// <summary>Shrinks about <see cref="Anchor"/> instead of about the pivot.</summary>
    public bool IsAnchor { get; set; }
    public TextAnchor Anchor { get; set; } = TextAnchor.LowerCenter;
    public float DurationTime { get; set; }

    /// <summary>The resting scale. Animations and scripts may change the control's scale at any time.</summary>
    [NotAuthored]
    public Vector3 OriginalScale { get; set; } = Vector3.One;

    /// <summary>The pressed scale, as a factor of the original one.</summary>
    public Vector3 FinalScale { get; set; } = Vector3.One;
    public bool DisableScale { get; set; }

    /// <summary>
    /// Plays the standard press animation of views and cells, overriding the template's scale and duration.
    /// </summary>
    /// <param name="andRelease">For controls that report only clicks: the control grows back by itself.</param>
    internal static void Press(Component control, bool andRelease = false)
    {
        VQ_ButtonScale? scale = control.GetComponent<VQ_ButtonScale>();
        if (scale == null)
            return;
        (scale.FinalScale, scale.DurationTime) = (PressedScale, PressSeconds);
        Tween? shrinking = scale.Shrink();
        if (andRelease)
            shrinking?.OnComplete(scale.Rest);
    }

    internal static void Release(Component control)
    {
        VQ_ButtonScale? scale = control.GetComponent<VQ_ButtonScale>();
        if (scale != null)
            scale.Rest();
    }

    public void Execute() => Shrink();

    private Tween? Shrink()
    {
        // An earlier listener of the same press can have hidden the control.
        if (DisableScale || !Owner.ActiveInHierarchy)
            return null;
        SetScalePivot(false);
        return Run(FinalScale);
    }

    public void Rest()
    {
        if (DisableScale)
            return;
        SetScalePivot(true);
        Run(Vector3.One);
    }

    private Tween Run(Vector3 end)
    {
        scaling?.Kill();
        // A scale that was set since the last press is the new resting scale, and has not been shrunk.
        if (Node.LocalScale != shownScale)
            factor = Vector3.One;
        return scaling = Tweens
            .To(() => factor, Show, end, DurationTime)
            .SetEase(ScaleAnimation)
            .SetTarget(this)
            .SetId(Owner);
    }

    private void Show(Vector3 value)
    {
        if (Node.LocalScale != shownScale)
            OriginalScale = Node.LocalScale;
        factor = value;
        Node.LocalScale = Vector3.Scale(OriginalScale, factor);
        shownScale = Node.LocalScale;
    }

    /// <summary>A control that is hidden while it is pressed does not grow back in view.</summary>
    protected override void WhenDisabled()
    {
        scaling?.Kill();
        SetScalePivot(true);
        if (Node.LocalScale == shownScale)
            Show(Vector3.One);
    }

    /// <summary>Moves the pivot to the anchor without moving the control, or moves it back.</summary>
    public void SetScalePivot(bool isRest)
    {
        if (Node is not RectNode rect)
            return;
        if (isRest && moved is var (pivot, shift))
        {
            moved = null;
            MovePivot(rect, pivot, -shift);
        }
        else if (!isRest && IsAnchor && moved is null)
        {
            Vector2 anchor = new((int)Anchor % 3 / 2f, 1f - (int)Anchor / 3 / 2f);
            Vector3 way = Vector3.Scale((anchor - rect.Pivot) * rect.Rect.Size, rect.LocalScale);
            moved = (rect.Pivot, way);
            MovePivot(rect, anchor, way);
        }
    }

    private static void MovePivot(RectNode rect, Vector2 pivot, Vector3 shift)
    {
        Vector3 place = rect.LocalPosition + shift; // setting the pivot can change the position
        rect.Pivot = pivot;
        rect.LocalPosition = place;
    }

    public void AddScaleOver(TweenCallback callback) => onScaleOver = callback;

    public void OnScaleOver() => onScaleOver?.Invoke();

    public void RemoveScaleOver(TweenCallback callback) { }

    /// <summary>
    /// Replaces the object's button and this component with a <see cref="VQ_UIButton"/> that scales itself.
    /// </summary>
    public void RemoveButtonScale()
    {
        Button? button = GetComponent<Button>();
        if (button == null)
            return;
        SceneObject owner = Owner;
        DestroyNow(button);
        owner.AddComponent<VQ_UIButton>().ButtonScale = true;
        DestroyNow(this);
    }
}
