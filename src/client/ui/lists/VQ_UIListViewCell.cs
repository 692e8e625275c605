using Stage.UI;
using Stage.UIEvents;

namespace VQ.UI;

/// <summary>The root of a list's cell.</summary>
public class VQ_UIListViewCell : Selectable, IPointerClickHandler
{
    public virtual void OnPointerClick(PointerEventData eventData) { }
}
