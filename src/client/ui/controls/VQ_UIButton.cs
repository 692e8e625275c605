using Stage.Events;
using Stage.UI;
using Stage.UIEvents;
using VQ.Lua;

namespace VQ.UI;

/// <summary>
/// The game's button. It adds pointer events, a click sound, a greyed-out state and optional throttling of presses.
/// Throttling suppresses only the press event; the click is still raised.
/// </summary>
public partial class VQ_UIButton : Button
{
    public class ButtonPointerEvent : StageEvent;

    private const float TouchableAlpha = 0.1f;

    [Authored]
    private bool mUseInvalidState = true;

    /// <summary>Whether greying out also applies to the button's descendants.</summary>
    [Authored]
    private bool mInvalidAffectChild = true;

    [Authored]
    private bool mInvalidCanClick;

    /// <summary>The minimum time between presses, in real-time seconds.</summary>
    [Authored]
    private float mPreventContinuousTime = 1f;

    [Authored]
    private bool mPreventContinuousClick = false;

    [Authored]
    private bool mPreventContinuousWillGray = false;
    private int taskID = -1;
    private bool isValid = true;

    /// <summary>One click effect for all buttons. Scripts keep it here and show it themselves.</summary>
    [PerHost]
    public static SceneObject? effect { get; set; }

    [PerHost]
    public static ParticleSystem[]? effectParticleSystem { get; set; }

    /// <summary>Adds a <see cref="VQ_ButtonScale"/> on the first press if there is none.</summary>
    public bool ButtonScale { get; set; }
    public bool IsPlaySound { get; set; } = true;

    /// <summary>Touches go through nearly transparent pixels of the button's image.</summary>
    public bool IsTestMinimumThreshold { get; set; }

    [NotAuthored]
    public VQ_ButtonScale? ButtonScaleComponent { get; set; }

    public ButtonPointerEvent? OnButtonPointerUp { get; set; } = new();
    public ButtonPointerEvent? OnButtonPointerDown { get; set; } = new();
    public ButtonPointerEvent? OnButtonPointerEnter { get; set; } = new();
    public ButtonPointerEvent? OnButtonPointerExit { get; set; } = new();

    /// <summary>Raised when a press is throttled.</summary>
    public ButtonPointerEvent? onPreventContinuousClick { get; set; } = new();
    public ButtonPointerEvent? onEndPreventContinuousClick { get; set; } = new();

    /// <summary>The real time of the last accepted press.</summary>
    [NotAuthored]
    public float m_preventContinuousTimer { get; set; }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        if (IsTestMinimumThreshold)
            Image!.AlphaHitThreshold = TouchableAlpha;
    }

    public override void OnPointerDown(PointerEventData eventData)
    {
        BeginPress(eventData);
        if (Interactable && IsPressAccepted())
            AcceptPress();
    }

    private protected void BeginPress(PointerEventData eventData)
    {
        base.OnPointerDown(eventData);
        if (ButtonScale && ButtonScaleComponent == null)
            ButtonScaleComponent = VQ_LuaShortcut.TryGetComponent<VQ_ButtonScale>(Owner);
    }

    /// <summary>
    /// Records the time of the press, or raises the throttle event and returns false if it came too soon.
    /// </summary>
    private protected bool IsPressAccepted()
    {
        if (!mPreventContinuousClick)
            return true;
        float now = Time.SinceStart;
        if (now < m_preventContinuousTimer + mPreventContinuousTime)
        {
            onPreventContinuousClick?.Invoke();
            return false;
        }
        m_preventContinuousTimer = now;
        return true;
    }

    private protected void AcceptPress()
    {
        if (mPreventContinuousClick)
        {
            VQ_Scheduler.RemoveTask(taskID);
            taskID = VQ_Scheduler.Timeout(EndGuard, (int)(mPreventContinuousTime * 1000f));
            if (mPreventContinuousWillGray)
                _SetValid(false);
        }
        OnButtonPointerDown?.Invoke();
    }

    private void EndGuard()
    {
        onEndPreventContinuousClick?.Invoke();
        _SetValid(isValid); // a click often puts the button out of use
    }

    public override void OnPointerUp(PointerEventData eventData)
    {
        base.OnPointerUp(eventData);
        if (Interactable)
            OnButtonPointerUp?.Invoke();
        else
            VQ_ButtonScale.Release(this); // it can have shrunk before it was greyed out
    }

    public override void OnPointerEnter(PointerEventData eventData)
    {
        base.OnPointerEnter(eventData);
        if (Interactable)
            OnButtonPointerEnter?.Invoke();
    }

    public override void OnPointerExit(PointerEventData eventData)
    {
        base.OnPointerExit(eventData);
        if (Interactable)
            OnButtonPointerExit?.Invoke();
    }

    /// <summary>The sound plays even if the button is not interactable.</summary>
    public override void OnPointerClick(PointerEventData eventData)
    {
        base.OnPointerClick(eventData);
        PlayEvent();
    }

    public void PlayEvent()
    {
        if (!IsPlaySound)
            return;
        VQ_ButtonScale? scale = GetComponent<VQ_ButtonScale>();
        ClickSound.PlayForButton(scale == null ? null : scale.EventSound);
    }

    /// <summary>Greys out and disables the button, or restores it.</summary>
    public void SetValid(bool state, bool invalidCanClick = false)
    {
        if (!mUseInvalidState)
            return;
        mInvalidCanClick = invalidCanClick;
        isValid = state;
        _SetValid(state);
        Interactable = state || mInvalidCanClick;
    }

    private void _SetValid(bool state)
    {
        Graphic? own = GetComponent<Graphic>();
        GreyLook.Show(
            Owner,
            !state,
            graphic => !mInvalidAffectChild && graphic != own || !state && graphic is VQ_UIImage { canGray: false }
        );
    }

    protected override void WhenDestroyed()
    {
        VQ_Scheduler.RemoveTask(taskID);
        base.WhenDestroyed();
        OnClick.RemoveAllListeners();
    }
}
