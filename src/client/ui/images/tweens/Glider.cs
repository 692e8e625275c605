using Tweening;

/// <summary>What a panel animation moves. Templates store the number.</summary>
public enum TweenType
{
    Position,
    Alpha,
    Rotation,
    Scale,
}

/// <summary>
/// The base class of panel animations. Each plays forward or in reverse in one of four styles, either when it is
/// enabled or disabled, or when the view's <see cref="AutoUIAnim"/> triggers it.
/// </summary>
public class Glider : ScriptComponent
{
    public enum Style
    {
        Once,
        Loop,
        PingPong,
        PingPongOnce,
    }

    public enum AnimType
    {
        None,
        Open,
        Close,
        Public,
        Custom,
    }

    public enum CustomOpenType
    {
        None,
        OnEnableOnce,
        OnEnable,
    }

    public enum CustomCloseType
    {
        None,
        OnClose,
        OnDisableOnce,
        OnDisable,
    }

    /// <summary>The designer's note.</summary>
    public string AssociatedJson = "";
    public TweenType tweenType;

    /// <summary>The duration of one pass, and the delay before it, in seconds.</summary>
    public float duration = 1f;
    public float delay = 0.3f;
    public AnimType animType;
    public CustomOpenType customOpen;
    public CustomCloseType customClose;

    [NotAuthored]
    public int playOnEnableCount;

    [NotAuthored]
    public int playOnDisableCount;

    /// <summary>The tween that was started last.</summary>
    protected Tween? tween;
    public Style style;
    public Ease ease;

    /// <summary>True if it plays when its view opens or closes, rather than when it is enabled.</summary>
    internal bool IsDriven => animType == AnimType.Public || customClose == CustomCloseType.OnClose;

    public void SetEnable(bool enable) => Enabled = enable;

    internal void Halt() => tween?.Kill();

    protected override void WhenEnabled() => StartAnim();

    protected override void WhenDisabled() => StopAnim();

    public virtual void StartAnim()
    {
        if (animType == AnimType.Open || animType == AnimType.Custom && customOpen == CustomOpenType.OnEnable)
            PlayForward();
        else if (animType == AnimType.Custom && customOpen == CustomOpenType.OnEnableOnce && playOnEnableCount == 0)
        {
            playOnEnableCount = 1;
            PlayForward();
        }
    }

    public virtual void StopAnim()
    {
        if (animType != AnimType.Custom)
            return;
        if (customClose == CustomCloseType.None)
            Halt();
        else if (customClose == CustomCloseType.OnDisable)
            PlayReverse();
        else if (customClose == CustomCloseType.OnDisableOnce && playOnDisableCount == 0)
        {
            playOnDisableCount = 1;
            PlayReverse();
        }
    }

    public virtual void PlayForward() { }

    public virtual void PlayReverse() { }
}
