using Stage.UI;
using Stage.UIEvents;

namespace VQ.UI;

/// <summary>An invisible clickable area. It plays a sound only if it has a <see cref="VQ_ButtonScale"/>.</summary>
public class VQ_UIEmptyButton : VQ_TransparentMaskableGraphic, IPointerClickHandler
{
    public Button.ClickEvent? onClick { get; set; } = new();

    public virtual void OnPointerClick(PointerEventData eventData)
    {
        PlayEvent();
        onClick?.Invoke();
    }

    public void PlayEvent()
    {
        VQ_ButtonScale? scale = GetComponent<VQ_ButtonScale>();
        if (scale != null)
            ClickSound.PlayForButton(scale.EventSound);
    }

    protected override void WhenDestroyed()
    {
        base.WhenDestroyed();
        onClick = null;
    }
}
