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

    private RectNode? rectTransform;
    private Vector2 lastPivot;
    private Vector2 newPivot;
    private float lastLocalPositionX;
    private float lastLocalPositionY;
    private bool isPressed;
    private TweenCallback? onScaleOver;

    /// <summary>The click sound for buttons on this object. Empty means the default sound.</summary>
    public string EventSound { get; set; } = "";
    public Ease ScaleAnimation { get; set; } = Ease.Linear;

    /// <summary>Shrinks about <see cref="Anchor"/> instead of about the pivot.</summary>
    public bool IsAnchor { get; set; }
    public TextAnchor Anchor { get; set; } = TextAnchor.LowerCenter;
    public float DurationTime { get; set; }

    [NotAuthored]
    public Vector3 OriginalScale { get; set; } = Vector3.One;

    /// <summary>The pressed scale, as a factor of the original one.</summary>
    public Vector3 FinalScale { get; set; } = Vector3.One;
    public bool DisableScale { get; set; }

    protected override void WhenCreated()
    {
        OriginalScale = Node.LocalScale;
        rectTransform = Node as RectNode;
        if (rectTransform == null)
            return;
        lastPivot = newPivot = rectTransform.Pivot;
        (lastLocalPositionX, lastLocalPositionY) = (Node.LocalPosition.X, Node.LocalPosition.Y);
    }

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
        isPressed = true;
        SetScalePivot(false);
        return Run(Vector3.Scale(OriginalScale, FinalScale));
    }

    public void Rest()
    {
        if (DisableScale)
            return;
        isPressed = false;
        SetScalePivot(true);
        Run(OriginalScale);
    }

    private Tween Run(Vector3 scale)
    {
        Tweens.Kill(Owner);
        return Node.TweenScale(scale, DurationTime).SetEase(ScaleAnimation).SetId(Owner);
    }

    /// <summary>A control that is hidden while it is pressed gets no release event.</summary>
    protected override void WhenDisabled()
    {
        if (!isPressed)
            return;
        isPressed = false;
        Tweens.Kill(Owner);
        SetScalePivot(true);
        Node.LocalScale = OriginalScale;
    }

    /// <summary>Moves the pivot without moving the control, or restores both.</summary>
    public void SetScalePivot(bool isRest)
    {
        if (!IsAnchor || rectTransform == null)
            return;
        if (!isRest)
            newPivot = new((int)Anchor % 3 / 2f, 1f - (int)Anchor / 3 / 2f);
        if (newPivot == lastPivot)
            return;
        Vector2 shift = isRest ? Vector2.Zero : (newPivot - lastPivot) * rectTransform.Rect.Size;
        rectTransform.Pivot = isRest ? lastPivot : newPivot;
        Node.LocalPosition = new(lastLocalPositionX + shift.X, lastLocalPositionY + shift.Y, 0f);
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
