using Stage.Events;
using Stage.UIEvents;

namespace VQ.UI;

public class AreaCheckEvent : StageEvent;

/// <summary>Raises an event on every press, according to whether the press hit this object.</summary>
public class VQ_AreaCheck : VQ_ComponentBase
{
    private readonly List<RaycastResult> hits = [];

    public AreaCheckEvent? OnClickInArea { get; set; } = new();
    public AreaCheckEvent? OnClickOutArea { get; set; } = new();

    protected override void EachFrame()
    {
        if (!Input.GetMouseButtonDown(0))
            return;
        EventSystem? system = EventSystem.Current;
        if (system == null)
            return;
        system.RaycastAll(new PointerEventData(system) { Position = Input.MousePosition }, hits);
        (hits.Exists(hit => hit.Object == Owner) ? OnClickInArea : OnClickOutArea)?.Invoke();
    }
}
