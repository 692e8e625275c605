using Stage;

namespace Tweening;

public enum LoopType
{
    Restart,
    Yoyo,
    Incremental,
}

/// <summary>
/// Something that runs over time: a value's way, or a sequence of such. Settings are made before it begins; each gives
/// the tween back, so that they chain. It begins in the frame in which it was made, or after its delay.
/// </summary>
public abstract class Tween
{
    /// <summary>Rounding must not keep a tween running for another frame.</summary>
    private const double Tolerance = 1e-5;

    private double position;
    private double delayLeft;
    private bool isBackwards;
    private bool hasToldOfPlaying;

    internal int MadeInFrame;
    internal bool IsNested;

    private protected Tween()
    {
        TweenEngine defaults = StageHost.Current.Tweens;
        AutoKill = defaults.DefaultAutoKill;
        IsPlaying = defaults.DefaultAutoPlay;
        IsUnscaled = defaults.DefaultUnscaled;
        LoopType = defaults.DefaultLoopType;
    }

    /// <summary>Seconds of one pass; known for sure once the tween began.</summary>
    private protected double PassLength;
    private double Total => Loops < 0 ? double.PositiveInfinity : PassLength * Loops;

    /// <summary>The time that it takes inside a sequence. One without end counts one pass there.</summary>
    internal double Length => Delay + PassLength * Math.Max(1, Loops);

    /// <summary>
    /// What <see cref="Tweens.Kill(object, bool)"/> and its like find it by, besides <see cref="Target"/>.
    /// </summary>
    public object? Id { get; set; }

    /// <summary>The tween ends when this is destroyed.</summary>
    public object? Target { get; set; }
    public float TimeScale { get; set; } = 1f;
    public float Delay { get; private set; }

    /// <summary>-1: without end.</summary>
    public int Loops { get; private set; } = 1;
    public LoopType LoopType { get; private set; }
    public bool IsUnscaled { get; private set; }

    /// <summary>Ends for good when it is complete; else it stays and can be restarted.</summary>
    public bool AutoKill { get; set; }

    // What happened, in the order in which it can.
    public TweenCallback? Started { get; set; }
    public TweenCallback? Played { get; set; }
    public TweenCallback? Paused { get; set; }
    public TweenCallback? Updated { get; set; }
    public TweenCallback<int>? WaypointReached { get; set; }
    public TweenCallback? Stepped { get; set; }
    public TweenCallback? Completed { get; set; }
    public TweenCallback? Rewound { get; set; }
    public TweenCallback? Killed { get; set; }

    /// <summary>False once it was killed or, with <see cref="AutoKill"/>, completed.</summary>
    public bool IsActive { get; private set; } = true;
    public bool IsPlaying { get; private set; }
    public bool IsComplete { get; private set; }
    public bool IsBackwards => isBackwards;
    public bool HasBegun { get; private set; }
    public int CompletedLoops { get; private set; }

    public float Duration(bool includeLoops = true) => (float)(includeLoops ? Total : PassLength);

    public float Elapsed(bool includeLoops = true) =>
        (float)(
            includeLoops || PassLength <= 0 ? position
            : IsComplete ? PassLength
            : position % PassLength
        );

    public float ElapsedPercentage(bool includeLoops = true) =>
        Duration(includeLoops) is > 0f and var whole ? Elapsed(includeLoops) / whole
        : IsComplete ? 1f
        : 0f;

    /// <summary>The length of the path that the tween follows; -1 without one, or before it began.</summary>
    public float PathLength() => Path?.Length ?? -1f;

    /// <summary>The place after this share of the path; zero without one, or before it began.</summary>
    public Vector3 PathPoint(float share) => Path?.Point(share) ?? Vector3.Zero;

    private protected TweenPath? Path;

    private Ease ease = Ease.Unset;
    private AnimationCurve? curve;
    private float overshoot = Easing.UsualOvershoot;
    private float period;

    private protected float Eased(float share) =>
        curve is { Length: > 0 }
            ? curve.Evaluate(share * curve[curve.Length - 1].Time)
            : Easing.Evaluate(ease, share, overshoot, period);

    public Tween SetEase(Ease ease, float overshoot = Easing.UsualOvershoot, float period = 0f)
    {
        this.ease = ease;
        this.overshoot = overshoot;
        this.period = period;
        curve = null;
        return this;
    }

    /// <summary>The curve, from time 0 to its last key, gives the share of the way.</summary>
    public Tween SetEase(AnimationCurve curve)
    {
        (ease, this.curve) = (Ease.Custom, curve);
        return this;
    }

    public Tween SetLoops(int loops) => SetLoops(loops, LoopType);

    public Tween SetLoops(int loops, LoopType type)
    {
        (Loops, LoopType) = (loops < 0 ? -1 : Math.Max(1, loops), type);
        return this;
    }

    public Tween SetDelay(float seconds)
    {
        Delay = Seconds(seconds);
        delayLeft = Delay;
        return this;
    }

    public Tween SetId(object? id)
    {
        Id = id;
        return this;
    }

    public Tween SetTarget(object? target)
    {
        Target = target;
        return this;
    }

    public Tween SetAutoKill(bool autoKill = true)
    {
        AutoKill = autoKill;
        return this;
    }

    /// <summary>Runs on real time, untouched by the game's time scale.</summary>
    public Tween SetUnscaled(bool unscaled = true)
    {
        IsUnscaled = unscaled;
        return this;
    }

    public Tween OnStart(TweenCallback? call)
    {
        Started = call;
        return this;
    }

    /// <summary>When it first moves, and again after each pause.</summary>
    public Tween OnPlay(TweenCallback? call)
    {
        Played = call;
        return this;
    }

    public Tween OnPause(TweenCallback? call)
    {
        Paused = call;
        return this;
    }

    /// <summary>With the index of the point that a path has just passed.</summary>
    public Tween OnWaypoint(TweenCallback<int>? call)
    {
        WaypointReached = call;
        return this;
    }

    public Tween OnUpdate(TweenCallback? call)
    {
        Updated = call;
        return this;
    }

    /// <summary>After each pass.</summary>
    public Tween OnStepComplete(TweenCallback? call)
    {
        Stepped = call;
        return this;
    }

    /// <summary>Once, at the natural end or when it is told to complete.</summary>
    public Tween OnComplete(TweenCallback? call)
    {
        Completed = call;
        return this;
    }

    public Tween OnRewind(TweenCallback? call)
    {
        Rewound = call;
        return this;
    }

    public Tween OnKill(TweenCallback? call)
    {
        Killed = call;
        return this;
    }

    public void Play() => IsPlaying = IsActive && !(IsComplete && !isBackwards);

    public void Pause()
    {
        if (!IsPlaying)
            return;
        Stop();
        Call(Paused);
    }

    private void Stop() => IsPlaying = hasToldOfPlaying = false;

    public void TogglePause()
    {
        if (IsPlaying)
            Pause();
        else
            Play();
    }

    public void PlayForward()
    {
        isBackwards = false;
        Play();
    }

    public void PlayBackwards()
    {
        isBackwards = true;
        if (position > 0)
        {
            IsComplete = false;
            Play();
        }
    }

    public void Flip()
    {
        if (isBackwards)
            PlayForward();
        else
            PlayBackwards();
    }

    public void Rewind(bool includeDelay = true)
    {
        if (!IsActive)
            return;
        ToStart(includeDelay);
        Stop();
        Call(Rewound);
    }

    public void Restart(bool includeDelay = true)
    {
        if (!IsActive)
            return;
        isBackwards = false;
        ToStart(includeDelay);
        Play();
    }

    private void ToStart(bool includeDelay)
    {
        if (HasBegun)
            Move(0, false);
        WhenAtStart();
        IsComplete = false;
        CompletedLoops = 0;
        delayLeft = includeDelay ? Delay : 0;
    }

    /// <summary>Jumps to a time, delay not counted.</summary>
    public void Goto(float seconds, bool andPlay = false)
    {
        if (!IsActive)
            return;
        delayLeft = 0;
        Move(Seconds(seconds), true);
        IsPlaying = andPlay && IsActive && !IsComplete;
    }

    /// <summary>Jumps to the end, callbacks included. One without end only stops.</summary>
    public void Complete()
    {
        if (!IsActive || IsComplete)
            return;
        delayLeft = 0;
        isBackwards = false;
        if (Loops < 0)
            Stop();
        else
            Move(double.PositiveInfinity, true);
    }

    /// <summary>Ends it where it stands; nothing tells that it completed, unless asked for.</summary>
    public void Kill(bool complete = false)
    {
        if (complete)
            Complete();
        if (!IsActive)
            return;
        IsActive = IsPlaying = false;
        WhenKilled();
        Call(Killed);
    }

    // For routines. Each wait also ends when the tween is killed.
    public object WaitForStart() => Until(() => HasBegun);

    public object WaitForPosition(float seconds) => Until(() => HasBegun && position >= seconds - Tolerance);

    public object WaitForLoops(int loops) => Until(() => CompletedLoops >= loops);

    public object WaitForCompletion() => Until(() => IsComplete);

    public object WaitForRewind() => Until(() => position <= 0 && !IsPlaying);

    public object WaitForKill() => Until(() => false);

    private WaitWhile Until(Func<bool> reached) => new(() => IsActive && !reached());

    internal void Advance(double seconds)
    {
        if (!IsPlaying)
            return;
        seconds *= TimeScale;
        if (delayLeft > 0 && !isBackwards)
        {
            delayLeft -= seconds;
            if (delayLeft > Tolerance)
                return;
            seconds = Math.Max(0, -delayLeft);
            delayLeft = 0;
        }
        if (!hasToldOfPlaying)
        {
            hasToldOfPlaying = true;
            Start(true);
            if (IsPlaying)
                Call(Played);
        }
        if (IsPlaying)
            Move(isBackwards ? position - seconds : position + seconds, true);
    }

    /// <summary>Moves inside a sequence, where time also runs backwards. An error ends this tween alone.</summary>
    internal void MoveNested(double time, bool callbacks)
    {
        time -= Delay;
        if (!IsActive || (time < 0 && !HasBegun) || (IsComplete && time >= Total))
            return;
        if (Target is StageObject target && target == null)
        {
            Kill();
            return;
        }
        try
        {
            Move(time, callbacks);
        }
        catch (Exception error)
        {
            DebugLog.Exception(error);
            Kill();
        }
    }

    private void Start(bool callbacks)
    {
        if (HasBegun)
            return;
        HasBegun = true;
        if (callbacks)
            Call(Started);
        if (IsActive)
            Begin();
    }

    private void Move(double to, bool callbacks)
    {
        Start(callbacks);
        if (!IsActive)
            return;
        bool wasComplete = IsComplete;
        int passesBefore = CompletedLoops;
        double total = Total;
        if (!(to > 0))
            to = 0;
        if (to >= total - Tolerance)
            to = total;
        IsComplete = to >= total && (total > 0 || !isBackwards);
        position = to;
        CompletedLoops =
            IsComplete ? Loops
            : PassLength > 0 ? (int)Math.Min(int.MaxValue, (to + Tolerance) / PassLength)
            : passesBefore + 1;

        int pass = IsComplete ? Loops - 1 : CompletedLoops;
        double share = IsComplete || PassLength <= 0 ? 1 : Math.Clamp((to - pass * PassLength) / PassLength, 0, 1);
        if (double.IsInfinity(PassLength) && !IsComplete)
            (pass, share) = (0, 0);
        Show((float)share, pass, callbacks);
        if (callbacks && IsActive)
            Tell(passesBefore, wasComplete);
    }

    private void Tell(int passesBefore, bool wasComplete)
    {
        Call(Updated);
        for (int i = passesBefore; i < CompletedLoops && IsActive; i++)
            Call(Stepped);
        if (IsComplete && !wasComplete && IsActive)
        {
            Stop();
            Call(Completed);
            if (AutoKill && IsComplete && !IsNested)
                Kill();
        }
        else if (isBackwards && position <= 0 && IsPlaying)
        {
            Stop();
            Call(Rewound);
        }
    }

    private protected static void Call(TweenCallback? call)
    {
        if (call is not null)
            DebugLog.Guard(() => call());
    }

    /// <summary>A time that is no number, or below 0, takes no time.</summary>
    private protected static float Seconds(float seconds) => seconds > 0f ? seconds : 0f;

    /// <summary>Takes in where the tween starts from, when it first moves.</summary>
    private protected abstract void Begin();

    /// <summary>It was put back to before its start.</summary>
    private protected virtual void WhenAtStart() { }

    private protected virtual void WhenKilled() { }

    /// <param name="share">Of the time of this pass, 0 to 1.</param>
    private protected abstract void Show(float share, int pass, bool callbacks);
}
