using Stage.UI;
using Stage.UIEvents;

namespace Stage;

/// <summary>Fades its descendants, and can make them ignore pointer input.</summary>
public sealed class CanvasGroup : Behaviour, IRaycastFilter
{
    private float alpha = 1f;
    private bool interactable = true;
    private bool ignoreParentGroups;

    public float Alpha
    {
        get => alpha;
        set
        {
            value = Maths.Clamp01(value);
            if (alpha == value)
                return;
            alpha = value;
            if (IsActiveAndEnabled)
                StageHost.Current.Ui.OrderChanged();
        }
    }

    /// <summary>Whether the controls in the group are interactable.</summary>
    public bool Interactable
    {
        get => interactable;
        set
        {
            if (interactable == value)
                return;
            interactable = value;
            NotifyDescendants();
        }
    }

    /// <summary>Whether raycasts hit the graphics in the group. If false, they pass through.</summary>
    public bool BlocksRaycasts { get; set; } = true;

    /// <summary>Ignores the settings of groups on ancestors.</summary>
    public bool IgnoreParentGroups
    {
        get => ignoreParentGroups;
        set
        {
            if (ignoreParentGroups == value)
                return;
            ignoreParentGroups = value;
            NotifyDescendants();
        }
    }

    public bool IsRaycastLocationValid(Vector2 screenPoint, Camera? eventCamera) => BlocksRaycasts;

    protected override void WhenEnabled() => NotifyDescendants();

    protected override void WhenDisabled() => NotifyDescendants();

    protected internal override void WhenParentChanged() => NotifyDescendants();

    private void NotifyDescendants()
    {
        if (!StageHost.IsRunning)
            return;
        StageHost.Current.Ui.OrderChanged();
        foreach (UIBehaviour behaviour in GetComponentsInChildren<UIBehaviour>())
            if (behaviour.IsActive())
                behaviour.WhenCanvasGroupChanged();
    }
}
