using Stage.Events;
using Stage.UIEvents;

namespace VQ.UI;

public class PassMaskEvent : StageEvent;

/// <summary>Hears clicks on an area and hands presses, releases and clicks on to the first object below it.</summary>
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

    /// <summary>That object alone gets the event: not what it lies on, nor what lies under it.</summary>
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
