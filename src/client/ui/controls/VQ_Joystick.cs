using Stage.UI;
using Stage.UIEvents;

namespace VQ.UI;

/// <summary>
/// The joystick of a skill button. While it is held, a range marker and a knob are drawn above its siblings, and
/// scripts receive the knob's offset. Scripts manage the skill's masks and texts themselves.
/// </summary>
public class VQ_Joystick
    : VQ_ComponentBase,
        IPointerDownHandler,
        IPointerUpHandler,
        IPointerClickHandler,
        IBeginDragHandler,
        IDragHandler,
        IEndDragHandler
{
    private static readonly Color ScopeCyan = new(0f, 1f, 1f, 1f);

    /// <summary>The knob's centre, as its anchored position under the joystick's parent.</summary>
    private Vector2 originPosition;

    private bool hasBegun;

    [Authored]
    private Image? ScopeImage;

    /// <summary>
    /// Called on each drag event with the offset in canvas units. The second callback also receives its length.
    /// </summary>
    public Action<VQ_Joystick, Vector2>? Direction { get; set; }
    public Action<VQ_Joystick, Vector2, float>? Direction2 { get; set; }

    /// <summary>The skill's icon. It defaults to the image on this object.</summary>
    public Image? icon
    {
        get => field != null ? field : GetComponent<Image>();
        set;
    }
    public Image? Cdmask
    {
        get => Begun(field);
        set;
    }
    public Image? Mutilmask
    {
        get => Begun(field);
        set;
    }
    public Image? Layermask
    {
        get => Begun(field);
        set;
    }
    public Image? NextMask
    {
        get => Begun(field);
        set;
    }
    public Text? Cdtime { get; set; }
    public Text? Layertime { get; set; }
    public RectNode? Scope { get; set; }

    /// <summary>The knob.</summary>
    public RectNode? Indicate { get; set; }

    /// <summary>The maximum distance of the knob from its centre.</summary>
    public float Radius { get; set; }

    /// <summary>Whether the skill is ready. If not, a press is reported but shows nothing.</summary>
    public bool isCanUse { get; set; } = true;
    public Text? SkillType { get; set; }
    public VQ_VirtualPrefab? CdEffect { get; set; }
    public bool isTouched { get; private set; }
    public Action<SceneObject, VQ_Joystick>? OnUp { get; set; }
    public Action<SceneObject, VQ_Joystick>? OnDown { get; set; }
    public Action<SceneObject, VQ_Joystick>? OnClick { get; set; }

    protected override void WhenCreated() => Begin();

    /// <summary>
    /// Hides all parts, once. This must come before a script shows a mask, which it can do as soon as the view is open,
    /// and even while the stick's page is hidden.
    /// </summary>
    private void Begin()
    {
        if (hasBegun || !Owner.Scene.IsValid)
            return;
        hasBegun = true;
        if (ScopeImage == null && Scope != null)
            ScopeImage = Scope.GetComponent<Image>();
        ResetMenu();
        Hide(NextMask);
    }

    private Image? Begun(Image? mask)
    {
        Begin();
        return mask;
    }

    public void ResetMenu()
    {
        TintScope();
        Reattach(Scope);
        Reattach(Indicate, toCentre: true);
        Hide(Cdmask);
        Hide(Layermask);
        Hide(Mutilmask);
    }

    private static void Hide(Component? part)
    {
        if (part != null)
            part.Owner.SetActive(false);
    }

    private void TintScope()
    {
        if (ScopeImage != null)
            ScopeImage.Color = ScopeCyan;
    }

    private void Reattach(RectNode? part, bool toCentre = false)
    {
        if (part == null)
            return;
        part.SetParent(Node, true);
        if (toCentre)
            part.LocalPosition = Vector3.Zero;
        part.Owner.SetActive(false);
    }

    private void Raise(RectNode part, bool isShown = true)
    {
        part.Owner.SetActive(isShown);
        part.SetParent(Node.Parent, true);
        part.SetAsLastSibling();
    }

    public virtual void OnPointerDown(PointerEventData eventData)
    {
        if (Scope != null && isCanUse)
            Raise(Scope);
        if (Indicate != null)
        {
            // An earlier press can have left the knob anywhere. A drag needs its centre even while it is hidden.
            Reattach(Indicate, toCentre: true);
            Raise(Indicate, isCanUse);
            originPosition = Indicate.AnchoredPosition;
        }
        OnDown?.Invoke(Owner, this);
    }

    public virtual void OnBeginDrag(PointerEventData eventData)
    {
        isTouched = true;
        if (Scope != null && !isCanUse)
            return;
        if (Scope != null)
            Scope.Owner.SetActive(true);
        if (isCanUse && Indicate != null)
            Indicate.Owner.SetActive(true);
    }

    public virtual void OnDrag(PointerEventData eventData)
    {
        Vector2 axis = GetJoystickAxis(eventData);
        Direction?.Invoke(this, axis);
        Direction2?.Invoke(this, axis, axis.Length);
    }

    /// <summary>
    /// Moves the knob to the pointer, clamped to <see cref="Radius"/>, and returns its offset from the centre.
    /// </summary>
    public Vector2 GetJoystickAxis(PointerEventData eventData)
    {
        if (Indicate == null)
            return Vector2.Zero;
        if (
            RectNodeUtility.ScreenPointToWorldPoint(
                Indicate,
                eventData.Position,
                eventData.PressEventCamera,
                out Vector3 world
            )
        )
            Indicate.Position = world;
        Vector2 axis = Indicate.AnchoredPosition - originPosition;
        if (axis.Length <= Radius)
            return axis;
        axis = axis.Normalized * Radius;
        Indicate.AnchoredPosition = originPosition + axis;
        return axis;
    }

    public virtual void OnEndDrag(PointerEventData eventData)
    {
        isTouched = false;
        Hide(Scope);
        Reattach(Indicate, toCentre: true);
    }

    public virtual void OnPointerUp(PointerEventData eventData)
    {
        Reattach(Scope);
        Reattach(Indicate);
        OnUp?.Invoke(Owner, this);
    }

    public virtual void OnPointerClick(PointerEventData eventData) => OnClick?.Invoke(Owner, this);

    protected override void WhenDisabled()
    {
        TintScope();
        Hide(Scope);
        if (Indicate == null)
            return;
        Indicate.LocalPosition = Vector3.Zero;
        Hide(Indicate);
    }
}
