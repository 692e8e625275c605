using Stage.Events;
using Stage.UI;
using Stage.UIEvents;

namespace VQ.UI;

/// <summary>
/// A toggle whose look follows its value. It tells of changes through <see cref="OnClick"/>, or, in value mode, views
/// listen to the toggle's own event.
/// </summary>
public abstract class VQ_SwitchBase : Toggle
{
    /// <summary>Empty: takes the standard sound with the first click, and keeps it.</summary>
    public string EventSound { get; set; } = "";
    public StageAction<SceneObject, VQ_SwitchBase, bool>? _OnClick { get; set; }
    public StageAction<SceneObject, VQ_SwitchBase, bool>? OnClick
    {
        get => _OnClick;
        set => _OnClick = value;
    }

    /// <summary>Value mode.</summary>
    public bool runValChange { get; set; }

    protected override void WhenCreated()
    {
        OnValueChanged(IsOn);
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
        ClickSound.OfButton(EventSound);
    }

    protected override void WhenDestroyed()
    {
        base.OnValueChanged.RemoveAllListeners();
        OnClick = null;
        base.WhenDestroyed();
    }
}
