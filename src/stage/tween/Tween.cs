using Stage;

namespace Tweening;

public enum LoopType
{
    Restart,
    Yoyo,
    Incremental,
}

/// <summary>
/// The base class of value tweens and sequences. Its setters return the tween so that they chain, and must be called
/// before it starts. It starts in the frame in which it was created, or after its delay.
/// </summary>
public abstract class Tween
{
    /// <summary>Rounding must not keep a tween running for another frame.</summary>
    private protected const double Tolerance = 1e-5;

    private double position;
    private double delayLeft;
    private bool isBackwards;
    private bool hasRaisedPlay;

    internal int CreatedInFrame;

    /// <summary>The sequence that drives this tween.</summary>
    internal Sequence? Owner;
    internal bool IsNested => Owner is not null;

    /// <summary>The sequence around all others that this tween belongs to, or the tween itself.</summary>
    internal Tween Outermost => Owner?.Outermost ?? this;

    /// <summary>Whether the tween, or the sequence that it belongs to, is playing and has not completed it.</summary>
    internal bool IsRunning => IsActive && (Owner is null ? IsPlaying : !IsComplete && Owner.IsRunning);

    private protected Tween()
    {
        TweenEngine defaults = StageHost.Current.Tweens;
        AutoKill = defaults.DefaultAutoKill;
        IsPlaying = defaults.DefaultAutoPlay;
        IsUnscaled = defaults.DefaultUnscaled;
        LoopType = defaults.DefaultLoopType;
        UpdateType = defaults.DefaultUpdateType;
        (overshoot, period) = (defaults.DefaultOvershoot, defaults.DefaultPeriod);
    }

    /// <summary>The duration of one loop in seconds. It is final only once the tween has started.</summary>
    private protected double LoopLength;
    private double Total => Loops < 0 ? double.PositiveInfinity : LoopLength * Loops;

    /// <summary>The time that the tween takes inside a sequence. An endless tween counts as one loop there.</summary>
    internal virtual double Length => Delay + LoopLength * Math.Max(1, Loops);

    /// <summary>
    /// The time inside a sequence at which <see cref="Length"/> becomes final, or null if it is final already.
    /// </summary>
    internal virtual double? LengthKnownAt => null;

    /// <summary>
    /// An ID by which <see cref="Tweens.Kill(object, bool)"/> and similar calls find the tween, as they do by
    /// <see cref="Target"/>.
    /// </summary>
    public object? Id { get; set; }

    /// <summary>The tween ends when this is destroyed.</summary>
    public object? Target { get; set; }
    public float TimeScale { get; set; } = 1f;
    public float Delay { get; private set; }

    /// <summary>The number of loops, or -1 to loop forever.</summary>
    public int Loops { get; private set; } = 1;
    public LoopType LoopType { get; private set; }
    public bool IsUnscaled { get; private set; }
    public UpdateType UpdateType { get; private set; }

    /// <summary>Kills the tween when it completes. Otherwise it stays alive and can be restarted.</summary>
    public bool AutoKill { get; set; }

    // The callbacks, in the order in which they can be raised.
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

    public float Duration(bool includeLoops = true) => (float)(includeLoops ? Total : LoopLength);

    public float Elapsed(bool includeLoops = true) =>
        (float)(
            includeLoops || LoopLength <= 0 ? position
            : IsComplete ? LoopLength
            : position % LoopLength
        );

    public float ElapsedPercentage(bool includeLoops = true) =>
        Duration(includeLoops) is > 0f and var whole ? Elapsed(includeLoops) / whole
        : IsComplete ? 1f
        : 0f;

    /// <summary>The length of the tween's path, or -1 if it has no path or has not started.</summary>
    public float PathLength() => Path?.Length ?? -1f;

    /// <summary>The point at a fraction of the path, or zero if the tween has no path or has not started.</summary>
    public Vector3 PathPoint(float share) => Path?.Point(share) ?? Vector3.Zero;

    private protected TweenPath? Path;

    private Ease ease = Ease.Unset;
    private AnimationCurve? curve;
    private float overshoot;
    private float period;

    private protected float Eased(float share) =>
        curve is { Length: > 0 }
            ? curve.Evaluate(share * curve[curve.Length - 1].Time)
            : Easing.Evaluate(ease, share, overshoot, period);

    /// <param name="overshoot">How far a back ease overshoots, the amplitude of an elastic one, or the number of flashes.</param>
    /// <param name="period">The period of an elastic ease; 0 is the usual one.</param>
    public Tween SetEase(Ease ease, float? overshoot = null, float? period = null)
    {
        TweenEngine defaults = StageHost.Current.Tweens;
        this.ease = ease;
        this.overshoot = overshoot ?? defaults.DefaultOvershoot;
        this.period = period ?? defaults.DefaultPeriod;
        curve = null;
        return this;
    }

    /// <summary>
    /// Uses a curve as the ease. Its range from time 0 to the last key is stretched over the duration.
    /// </summary>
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

    /// <summary>Chooses the phase in which it advances. A tween inside a sequence follows the sequence.</summary>
    public Tween SetUpdate(UpdateType type)
    {
        UpdateType = Enum.IsDefined(type) ? type : UpdateType.Normal;
        return this;
    }

    public Tween OnStart(TweenCallback? call)
    {
        Started = call;
        return this;
    }

    /// <summary>Called when the tween starts playing, and again after each pause.</summary>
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

    /// <summary>Called with the index of each waypoint that a path tween passes.</summary>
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

    /// <summary>Called after each loop.</summary>
    public Tween OnStepComplete(TweenCallback? call)
    {
        Stepped = call;
        return this;
    }

    /// <summary>Called once, when the tween reaches its end or is completed by a call.</summary>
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

    private void Stop() => IsPlaying = hasRaisedPlay = false;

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

    /// <summary>
    /// Plays back to the start from here, without the loops before this one. An incremental tween has to go back through
    /// them.
    /// </summary>
    public void SmoothRewind()
    {
        if (!IsActive)
            return;
        if (LoopType != LoopType.Incremental && LoopLength > 0)
        {
            int pass = IsComplete ? Loops - 1 : CompletedLoops;
            double inPass = position - pass * LoopLength;
            position = LoopType == LoopType.Yoyo && pass % 2 == 1 ? LoopLength - inPass : inPass;
            CompletedLoops = 0;
        }
        PlayBackwards();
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

    /// <summary>Jumps to a time, which does not include the delay.</summary>
    public void Goto(float seconds, bool andPlay = false)
    {
        if (!IsActive)
            return;
        delayLeft = 0;
        Move(Seconds(seconds), true);
        IsPlaying = andPlay && IsActive && !IsComplete;
    }

    /// <summary>Jumps to the end and raises the callbacks. An endless tween only stops.</summary>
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

    /// <summary>
    /// Ends the tween at its current value; a punch or shake takes its offset back. The completion callback is raised
    /// only if <paramref name="complete"/> is set.
    /// </summary>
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

    // Waits for coroutines. Each also ends when the tween is killed.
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
        if (!hasRaisedPlay)
        {
            hasRaisedPlay = true;
            Start(true);
            if (IsPlaying)
                Call(Played);
        }
        if (IsPlaying)
            Move(isBackwards ? position - seconds : position + seconds, true);
    }

    /// <summary>
    /// Moves the tween inside a sequence, where time can also run backwards. An exception kills only this tween.
    /// </summary>
    internal void MoveNested(double time, bool callbacks)
    {
        time -= Delay;
        if (!IsActive || (time < -Tolerance && !HasBegun) || (IsComplete && time >= Total))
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
        if (!(to > (isBackwards ? Tolerance : 0)))
            to = 0;
        if (IsActive)
            Prepare(to, callbacks);
        if (!IsActive)
            return;
        bool wasComplete = IsComplete;
        int passesBefore = CompletedLoops;
        double total = Total;
        if (to >= total - Tolerance)
            to = total;
        IsComplete = to >= total && (total > 0 || !isBackwards);
        position = to;
        CompletedLoops =
            IsComplete ? Loops
            : LoopLength > 0 ? (int)Math.Min(int.MaxValue, (to + Tolerance) / LoopLength)
            : passesBefore + 1;

        int pass = IsComplete ? Loops - 1 : CompletedLoops;
        double share = IsComplete || LoopLength <= 0 ? 1 : Math.Clamp((to - pass * LoopLength) / LoopLength, 0, 1);
        if (double.IsInfinity(LoopLength) && !IsComplete)
            (pass, share) = (0, 0);
        Show((float)share, pass, callbacks);
        if (callbacks && IsActive)
            Raise(passesBefore, wasComplete);
    }

    private void Raise(int passesBefore, bool wasComplete)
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

    /// <summary>Turns a negative or NaN duration into 0.</summary>
    private protected static float Seconds(float seconds) => seconds > 0f ? seconds : 0f;

    /// <summary>Captures the start value when the tween first moves.</summary>
    private protected abstract void Begin();

    /// <summary>Called before the tween moves, to make its duration final as far as this time needs it.</summary>
    private protected virtual void Prepare(double to, bool callbacks) { }

    /// <summary>
    /// Called when an incremental sequence enters this loop. The tween plays again from where the last loop has left
    /// its value.
    /// </summary>
    internal virtual void ContinueIn(int loop)
    {
        IsComplete = false;
        position = CompletedLoops = 0;
    }

    /// <summary>Called when the tween is rewound to before its start.</summary>
    private protected virtual void WhenAtStart() { }

    private protected virtual void WhenKilled() { }

    /// <param name="share">The normalized time within the current loop.</param>
    private protected abstract void Show(float share, int pass, bool callbacks);
}
