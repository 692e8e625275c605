using Stage.Events;
using Stage.UI;
using Stage.UIEvents;

namespace VQ.UI;

/// <summary>
/// A toggle whose appearance follows its value. It reports changes through <see cref="OnClick"/>, or through the
/// toggle's own event if <see cref="runValChange"/> is set.
/// </summary>
public abstract class VQ_SwitchBase : Toggle
{
    /// <summary>The click sound. If empty, it is set to the default sound on the first click.</summary>
    public string EventSound { get; set; } = "";
    public StageAction<SceneObject, VQ_SwitchBase, bool>? _OnClick { get; set; }
    public StageAction<SceneObject, VQ_SwitchBase, bool>? OnClick
    {
        get => _OnClick;
        set => _OnClick = value;
    }

    /// <summary>Whether views subscribe to the toggle's value event instead of <see cref="OnClick"/>.</summary>
    public bool runValChange { get; set; }

    protected override void WhenCreated()
    {
        // Only the look is set here. A switch on a hidden page is created when the page is first shown, which is no click.
        StageAction<SceneObject, VQ_SwitchBase, bool>? listener = OnClick;
        OnClick = null;
        OnValueChanged(IsOn);
        OnClick = listener;
        base.OnValueChanged.AddListener(OnValueChanged);
        base.WhenCreated();
    }

    /// <summary>Shows a new value and reports it.</summary>
    protected new virtual void OnValueChanged(bool val) => OnClick?.Invoke(Owner, this, val);

    public override void OnPointerClick(PointerEventData eventData)
    {
        base.OnPointerClick(eventData);
        PlayEvent();
    }

    public void PlayEvent()
    {
        if (string.IsNullOrEmpty(EventSound))
            EventSound = ClickSound.Standard ?? "";
        ClickSound.PlayForButton(EventSound);
    }

    protected override void WhenDestroyed()
    {
        base.OnValueChanged.RemoveAllListeners();
        OnClick = null;
        base.WhenDestroyed();
    }
}
