using Stage.UI;
using Stage.UIEvents;

namespace Stage;

/// <summary>Fades everything below it, and can make it deaf to pointers.</summary>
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

    /// <summary>Controls below can be used.</summary>
    public bool Interactable
    {
        get => interactable;
        set
        {
            if (interactable == value)
                return;
            interactable = value;
            TellBelow();
        }
    }

    /// <summary>Pointers hit what lies below; otherwise they pass through.</summary>
    public bool BlocksRaycasts { get; set; } = true;

    /// <summary>Groups further up have no effect on what lies below this one.</summary>
    public bool IgnoreParentGroups
    {
        get => ignoreParentGroups;
        set
        {
            if (ignoreParentGroups == value)
                return;
            ignoreParentGroups = value;
            TellBelow();
        }
    }

    public bool IsRaycastLocationValid(Vector2 screenPoint, Camera? eventCamera) => BlocksRaycasts;

    protected override void WhenEnabled() => TellBelow();

    protected override void WhenDisabled() => TellBelow();

    protected internal override void WhenParentChanged() => TellBelow();

    private void TellBelow()
    {
        if (!StageHost.IsRunning)
            return;
        StageHost.Current.Ui.OrderChanged();
        foreach (UIBehaviour behaviour in GetComponentsInChildren<UIBehaviour>())
            if (behaviour.IsActive())
                behaviour.WhenCanvasGroupChanged();
    }
}
