namespace Stage.UIEvents;

/// <summary>Finds what lies under a pointer, for the event system.</summary>
public abstract class Raycaster : UIBehaviour
{
    /// <summary>Adds what it hits to the list, nearest first.</summary>
    public abstract void Raycast(PointerEventData eventData, List<RaycastResult> into);

    /// <summary>The camera that converts screen points into rays, or null for a screen-space overlay.</summary>
    public abstract Camera? EventCamera { get; }

    /// <summary>Hits of the higher priority come first, whatever their distance.</summary>
    public virtual int SortOrderPriority => int.MinValue;
    public virtual int RenderOrderPriority => int.MinValue;

    public Raycaster RootRaycaster => GetComponentsInParent<Raycaster>()[^1];

    protected override void WhenEnabled() => StageHost.Current.Ui.Raycasters.Add(this);

    protected override void WhenDisabled() => StageHost.Current.Ui.Raycasters.Remove(this);
}
