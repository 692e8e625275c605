using Stage.Events;
using Stage.UI;
using Stage.UIEvents;
using VQ.Lua;

namespace VQ.UI;

/// <summary>
/// The game's button: it also tells of presses and of the pointer passing, sounds when clicked, can turn grey, and can
/// hold back presses that follow too fast. Held back are the press event and what hangs on it; the click still comes.
/// </summary>
public partial class VQ_UIButton : Button
{
    public class ButtonPointerEvent : StageEvent;

    private const float TouchableAlpha = 0.1f;

    [Authored]
    private bool mUseInvalidState = true;

    /// <summary>The grey look covers everything below the button too.</summary>
    [Authored]
    private bool mInvalidAffectChild = true;

    [Authored]
    private bool mInvalidCanClick;

    /// <summary>Seconds of real time.</summary>
    [Authored]
    private float mPreventContinuousTime = 1f;

    [Authored]
    private bool mPreventContinuousClick = false;

    [Authored]
    private bool mPreventContinuousWillGray = false;
    private int taskID = -1;

    /// <summary>One click effect for all buttons. Scripts keep it here and show it themselves.</summary>
    [PerHost]
    public static SceneObject? effect { get; set; }

    [PerHost]
    public static ParticleSystem[]? effectParticleSystem { get; set; }

    /// <summary>Gives the button a press scale when it has none.</summary>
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

    /// <summary>A press came too soon after another.</summary>
    public ButtonPointerEvent? onPreventContinuousClick { get; set; } = new();
    public ButtonPointerEvent? onEndPreventContinuousClick { get; set; } = new();

    /// <summary>Real time of the last press that was let through.</summary>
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

    /// <summary>False, with the event, for a press that follows too soon; else the time of the press is kept.</summary>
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
        _SetValid(true);
    }

    public override void OnPointerUp(PointerEventData eventData)
    {
        base.OnPointerUp(eventData);
        if (Interactable)
            OnButtonPointerUp?.Invoke();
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

    /// <summary>A button that is out of use still sounds.</summary>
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
        ClickSound.OfButton(scale == null ? null : scale.EventSound);
    }

    /// <summary>Turns the button grey and out of use, or back.</summary>
    public void SetValid(bool state, bool invalidCanClick = false)
    {
        if (!mUseInvalidState)
            return;
        mInvalidCanClick = invalidCanClick;
        _SetValid(state);
        Interactable = state || mInvalidCanClick;
    }

    private void _SetValid(bool state)
    {
        IEnumerable<Graphic> graphics = mInvalidAffectChild
            ? GetComponentsInChildren<Graphic>()
            : GetComponents<Graphic>().Take(1);
        foreach (Graphic graphic in graphics)
            if (state)
                graphic.Material = null;
            else if (graphic is not VQ_UIImage { canGray: false })
                graphic.Material = GreyLook.Material;
    }

    protected override void WhenDestroyed()
    {
        VQ_Scheduler.RemoveTask(taskID);
        base.WhenDestroyed();
        OnClick.RemoveAllListeners();
    }
}
