using Stage.Events;
using Stage.UIEvents;

namespace VQ.UI;

public class PassMaskEvent : StageEvent;

/// <summary>Reports clicks on an area, and forwards down, up and click events to the first object behind it.</summary>
public class VQ_PassMask : UIBehaviour, IPointerDownHandler, IPointerUpHandler, IPointerClickHandler
{
    private readonly List<RaycastResult> hits = [];

    public PassMaskEvent? OnClick { get; set; } = new();

    public virtual void OnPointerDown(PointerEventData eventData) => Pass(eventData, Deliver.PointerDown);

    public virtual void OnPointerUp(PointerEventData eventData) => Pass(eventData, Deliver.PointerUp);

    public virtual void OnPointerClick(PointerEventData eventData)
    {
        Pass(eventData, Deliver.PointerClick);
        OnClick?.Invoke();
    }

    /// <summary>Sends the event to that one object, without bubbling.</summary>
    private void Pass<T>(PointerEventData eventData, Action<T, BaseEventData> call)
        where T : class, IEventHandler
    {
        EventSystem? system = EventSystem.Current;
        if (system == null)
            return;
        system.RaycastAll(eventData, hits);
        SceneObject? top = eventData.PointerCurrentRaycast.Object;
        Deliver.To(hits.Find(hit => hit.Object != top).Object, eventData, call);
    }
}
