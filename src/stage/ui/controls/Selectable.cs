/*
 * Reduces pointer, selection and interactability flags to one visual state, shows it on a target
 * graphic, and moves the selection between controls. The event handlers set a flag and call Show,
 * which hands CurrentState to DoStateTransition while the control is active and enabled. Whether
 * the control reacts depends on its own switch and on groupsAllow, a cached walk up the canvas
 * groups that is renewed on enabling and when groups or the parent change. Arrow keys enter at
 * OnMove, which picks a neighbour through Next and FindSelectable and asks the event system to
 * select it.
 */
using Stage.UIEvents;

namespace Stage.UI;

/// <summary>
/// The base class of all controls. It can be selected, and shows whether it is pressed, selected or disabled.
/// </summary>
public class Selectable
    : UIBehaviour,
        IPointerDownHandler,
        IPointerUpHandler,
        IPointerEnterHandler,
        IPointerExitHandler,
        ISelectHandler,
        IDeselectHandler,
        IMoveHandler
{
    public enum TransitionKind
    {
        None,
        ColorTint,
        SpriteSwap,
    }

    protected enum SelectionState
    {
        Normal,
        Highlighted,
        Pressed,
        Selected,
        Disabled,
    }

    private bool interactable = true;
    /// <summary>
    /// Cached result of GroupsAllow, so IsInteractable need not walk up the parents on each call.
    /// It has to be renewed whenever the groups above may have changed.
    /// </summary>
    private bool groupsAllow = true;
    private TransitionKind transition = TransitionKind.ColorTint;
    private ColorBlock colors = ColorBlock.Default;
    private SpriteState spriteState;
    private Graphic? targetGraphic;

    public bool Interactable
    {
        get => interactable;
        set
        {
            if (interactable == value)
                return;
            interactable = value;
            // A control that stops being interactable gives up the selection. The test on Owner
            // keeps a missing owner from matching an empty selection, since null equals null.
            if (
                !value
                && EventSystem.Current is var system
                && system != null
                && system.SelectedObject == Owner
                && Owner != null
            )
                system.SetSelected(null);
            Show(false);
        }
    }

    public TransitionKind Transition
    {
        get => transition;
        set
        {
            if (transition == value)
                return;
            // The old transition must be undone while its kind is still stored. Otherwise a switch
            // from ColorTint to SpriteSwap would leave the last tint on the graphic.
            if (IsActiveAndEnabled)
                ShowNoState();
            transition = value;
            Show(true);
        }
    }

    public ColorBlock Colors
    {
        get => colors;
        set
        {
            colors = value;
            Show(false);
        }
    }
    public SpriteState SpriteState
    {
        get => spriteState;
        set
        {
            spriteState = value;
            Show(false);
        }
    }

    /// <summary>The graphic that shows the control's state. Defaults to the graphic on the same object.</summary>
    public Graphic? TargetGraphic
    {
        // The fallback is looked up on each read and not stored, so it follows a graphic that is
        // added or replaced later.
        get => targetGraphic != null ? targetGraphic : GetComponent<Graphic>();
        set
        {
            // Resets the old graphic before the reference is replaced; afterwards nothing here
            // would clear its tint or sprite.
            if (IsActiveAndEnabled)
                ShowNoState();
            targetGraphic = value;
            Show(true);
        }
    }

    [NotAuthored]
    public Image? Image
    {
        get => TargetGraphic as Image;
        set => TargetGraphic = value;
    }

    /// <summary>A press selects the control.</summary>
    public bool SelectOnPress { get; set; } = true;

    public Navigation Navigation { get; set; } = new();

    protected bool IsPointerInside { get; private set; }
    protected bool IsPointerDown { get; private set; }
    protected bool HasSelection { get; private set; }

    /// <summary>Returns true unless the control or a parent canvas group disables interaction.</summary>
    public virtual bool IsInteractable() => groupsAllow && interactable;

    /// <summary>
    /// The order sets the priority: a pressed control that is also selected shows Pressed, and a
    /// disabled one shows Disabled whatever the other flags say.
    /// </summary>
    protected SelectionState CurrentState =>
        !IsInteractable() ? SelectionState.Disabled
        : IsPointerDown ? SelectionState.Pressed
        : HasSelection ? SelectionState.Selected
        : IsPointerInside ? SelectionState.Highlighted
        : SelectionState.Normal;

    protected override void WhenEnabled()
    {
        // WhenParentChanged skips inactive controls, so the cached answer may be out of date and
        // is worked out again before the first draw.
        groupsAllow = GroupsAllow();
        // WhenDisabled clears HasSelection, so it is restored here if the event system still has
        // this object selected.
        if (EventSystem.Current is var system && system != null && system.SelectedObject == Owner)
            HasSelection = true;
        IsPointerDown = false;
        Show(true);
    }

    protected override void WhenDisabled()
    {
        IsPointerInside = IsPointerDown = HasSelection = false;
        ShowNoState();
    }

    /// <summary>
    /// Returns the graphic to its neutral look at once: a white tint with no fade, or no override
    /// sprite. It reads the current transition and target, so callers run it before changing
    /// either.
    /// </summary>
    private void ShowNoState()
    {
        Graphic? graphic = TargetGraphic;
        if (graphic == null)
            return;
        if (transition == TransitionKind.ColorTint)
            graphic.CrossFadeColor(Color.White, 0f, true, true);
        else if (transition == TransitionKind.SpriteSwap && graphic is Image image)
            image.OverrideSprite = null;
    }

    protected internal override void WhenCanvasGroupChanged()
    {
        bool allow = GroupsAllow();
        if (allow == groupsAllow)
            return;
        groupsAllow = allow;
        Show(false);
    }

    protected internal override void WhenParentChanged()
    {
        if (IsActive())
            WhenCanvasGroupChanged();
    }

    /// <summary>
    /// Walks from this node to the root, and the nearest deciding group wins. A group that blocks
    /// interaction ends the walk with false, even if it also ignores its parents; an interactable
    /// group that ignores its parents ends it with true, so a blocking group higher up has no
    /// effect. Disabled groups are passed over.
    /// </summary>
    private bool GroupsAllow()
    {
        for (SceneNode? node = Node; node != null; node = node.Parent)
            foreach (Component component in node.Owner.ComponentList)
                if (component is CanvasGroup { Enabled: true } group)
                {
                    if (!group.Interactable)
                        return false;
                    if (group.IgnoreParentGroups)
                        return true;
                }
        return true;
    }

    private void Show(bool instant)
    {
        if (IsActiveAndEnabled)
            DoStateTransition(CurrentState, instant);
    }

    /// <summary>Shows a state through the target graphic.</summary>
    protected virtual void DoStateTransition(SelectionState state, bool instant)
    {
        Graphic? graphic = TargetGraphic;
        if (graphic == null || transition == TransitionKind.None)
            return;
        if (transition == TransitionKind.ColorTint)
            graphic.CrossFadeColor(
                TintOf(state) * colors.ColorMultiplier,
                instant ? 0f : colors.FadeDuration,
                true,
                true
            );
        else if (graphic is Image image)
            image.OverrideSprite = SpriteOf(state);
    }

    private Color TintOf(SelectionState state) =>
        state switch
        {
            SelectionState.Normal => colors.NormalColor,
            SelectionState.Highlighted => colors.HighlightedColor,
            SelectionState.Pressed => colors.PressedColor,
            SelectionState.Selected => colors.SelectedColor,
            _ => colors.DisabledColor,
        };

    /// <summary>
    /// Normal gives null, which removes the override so that the image shows its own sprite.
    /// </summary>
    private Sprite? SpriteOf(SelectionState state) =>
        state switch
        {
            SelectionState.Highlighted => spriteState.HighlightedSprite,
            SelectionState.Pressed => spriteState.PressedSprite,
            SelectionState.Selected => spriteState.SelectedSprite,
            SelectionState.Disabled => spriteState.DisabledSprite,
            _ => null,
        };

    public virtual void Select()
    {
        // Does nothing while the event system is already changing the selection, so a call made
        // from within a selection handler does not start a second change.
        if (EventSystem.Current is var system && system != null && !system.AlreadySelecting)
            system.SetSelected(Owner);
    }

    /// <summary>Selects the next control in the direction of an arrow key.</summary>
    public virtual void OnMove(AxisEventData eventData)
    {
        Selectable? next = eventData.MoveDir switch
        {
            MoveDirection.Left => FindSelectableOnLeft(),
            MoveDirection.Right => FindSelectableOnRight(),
            MoveDirection.Up => FindSelectableOnUp(),
            MoveDirection.Down => FindSelectableOnDown(),
            _ => null,
        };
        EventSystem? system = eventData.EventSystem;
        if (next == null || system == null)
            return;
        system.SetSelected(next.Owner, eventData);
        // Lists can be nested, so each enclosing ScrollView is asked to bring the newly selected
        // control into view.
        foreach (ScrollView list in next.GetComponentsInParent<ScrollView>())
            list.Reveal(next.RectNode);
    }

    public virtual Selectable? FindSelectableOnLeft() =>
        Next(Navigation.SelectOnLeft, -Vector3.Right, Navigation.NavigationMode.Horizontal);

    public virtual Selectable? FindSelectableOnRight() =>
        Next(Navigation.SelectOnRight, Vector3.Right, Navigation.NavigationMode.Horizontal);

    public virtual Selectable? FindSelectableOnUp() =>
        Next(Navigation.SelectOnUp, Vector3.Up, Navigation.NavigationMode.Vertical);

    public virtual Selectable? FindSelectableOnDown() =>
        Next(Navigation.SelectOnDown, -Vector3.Up, Navigation.NavigationMode.Vertical);

    /// <summary>
    /// Explicit mode returns the assigned neighbour even if it is null, with no search to replace
    /// it. Other modes are tested as bit flags, so a mode holding both axis bits searches both
    /// ways. The direction is turned by the node's rotation, so a rotated control navigates along
    /// its own axes.
    /// </summary>
    private Selectable? Next(Selectable? chosen, Vector3 direction, Navigation.NavigationMode axis) =>
        Navigation.Mode == Navigation.NavigationMode.Explicit ? chosen
        : (Navigation.Mode & axis) != 0 ? FindSelectable(Node.Rotation * direction)
        : null;

    /// <summary>
    /// Returns the nearest interactable control in a world direction, preferring those straight ahead. Controls behind a
    /// window are skipped.
    /// </summary>
    public Selectable? FindSelectable(Vector3 direction)
    {
        direction = direction.Normalized;
        Vector3 from = Middle;
        Selectable? best = null;
        // Starting at zero lets the first candidate with a positive score win.
        float most = 0f;
        EventSystem? system = EventSystem.Current;
        foreach (Selectable other in FindAll<Selectable>())
        {
            if (
                other == this
                || !other.IsActive()
                || !other.IsInteractable()
                || other.Navigation.Mode == Navigation.NavigationMode.None
            )
                continue;
            Vector3 way = other.Middle - from;
            float ahead = Vector3.Dot(direction, way);
            // The score is the distance ahead divided by the squared distance, so it falls with
            // both distance and angle. Looking right, a control at (10, 0) scores 10 / 100 = 0.1
            // and one at (6, 8), equally far, 0.06, but a near one at (2, 2) scores 2 / 8 = 0.25
            // and beats both. Ties keep the earlier find. Testing ahead first also rejects a
            // control at the same point before the division, and the cover test runs only for a
            // would-be winner.
            if (ahead <= 0f || ahead / way.SqrLength <= most || system != null && system.IsCovered(other))
                continue;
            (best, most) = (other, ahead / way.SqrLength);
        }
        return best;
    }

    /// <summary>The centre of the control in world space.</summary>
    internal Vector3 Middle =>
        RectNode is var rect && rect != null ? rect.TransformPoint(rect.Rect.Center) : Node.Position;

    public virtual void OnPointerDown(PointerEventData eventData)
    {
        if (eventData.Button != PointerEventData.InputButton.Left)
            return;
        if (SelectOnPress && IsInteractable() && eventData.EventSystem is var system && system != null)
            system.SetSelected(Owner, eventData);
        // Set even when the control is not interactable; CurrentState still reports Disabled then,
        // because it checks that first.
        IsPointerDown = true;
        Show(false);
    }

    public virtual void OnPointerUp(PointerEventData eventData)
    {
        // Releasing another button during a left press must not end the pressed state.
        if (eventData.Button != PointerEventData.InputButton.Left)
            return;
        IsPointerDown = false;
        Show(false);
    }

    public virtual void OnPointerEnter(PointerEventData eventData)
    {
        IsPointerInside = true;
        Show(false);
    }

    public virtual void OnPointerExit(PointerEventData eventData)
    {
        IsPointerInside = false;
        Show(false);
    }

    public virtual void OnSelect(BaseEventData eventData)
    {
        HasSelection = true;
        Show(false);
    }

    public virtual void OnDeselect(BaseEventData eventData)
    {
        HasSelection = false;
        Show(false);
    }
}
