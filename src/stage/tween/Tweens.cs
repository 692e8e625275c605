using Stage;

namespace Tweening;

/// <summary>Creates tweens, and controls running ones by their ID or target.</summary>
public sealed class Tweens
{
    private static TweenEngine Engine => StageHost.Current.Tweens;

    public static float TimeScale
    {
        get => Engine.TimeScale;
        set => Engine.TimeScale = value;
    }
    public static Ease DefaultEase
    {
        get => Engine.DefaultEase;
        set => Engine.DefaultEase = value;
    }
    public static bool DefaultAutoKill
    {
        get => Engine.DefaultAutoKill;
        set => Engine.DefaultAutoKill = value;
    }

    /// <summary>If false, a new tween is paused until it is played.</summary>
    public static bool DefaultAutoPlay
    {
        get => Engine.DefaultAutoPlay;
        set => Engine.DefaultAutoPlay = value;
    }
    public static bool DefaultUnscaled
    {
        get => Engine.DefaultUnscaled;
        set => Engine.DefaultUnscaled = value;
    }
    public static UpdateType DefaultUpdateType
    {
        get => Engine.DefaultUpdateType;
        set => Engine.DefaultUpdateType = value;
    }

    /// <summary>How far back eases overshoot, and the amplitude of elastic ones.</summary>
    public static float DefaultOvershoot
    {
        get => Engine.DefaultOvershoot;
        set => Engine.DefaultOvershoot = value;
    }

    /// <summary>The period of elastic eases; 0 is the usual one of each.</summary>
    public static float DefaultPeriod
    {
        get => Engine.DefaultPeriod;
        set => Engine.DefaultPeriod = value;
    }
    public static LoopType DefaultLoopType
    {
        get => Engine.DefaultLoopType;
        set => Engine.DefaultLoopType = value;
    }

    /// <summary>Sets the defaults that most games choose once. Tweens work without it.</summary>
    public static void Init(Ease ease = Ease.OutQuad, bool autoKill = true, bool autoPlay = true)
    {
        DefaultEase = ease;
        DefaultAutoKill = autoKill;
        DefaultAutoPlay = autoPlay;
    }

    /// <summary>Preallocates room for this many tweens. It is not a limit.</summary>
    public static void SetCapacity(int tweeners, int sequences = 0) =>
        Engine.Reserve(Math.Clamp(tweeners, 0, 100_000) + Math.Clamp(sequences, 0, 100_000));

    public static TweenerCore<T> To<T>(TweenGetter<T> getter, TweenSetter<T> setter, T end, float duration) =>
        Engine.Add(new TweenerCore<T>(getter, setter, end, duration));

    // One overload for each value type that scripts can pass.
    public static TweenerCore<float> To(
        TweenGetter<float> getter,
        TweenSetter<float> setter,
        float end,
        float duration
    ) => To<float>(getter, setter, end, duration);

    public static TweenerCore<double> To(
        TweenGetter<double> getter,
        TweenSetter<double> setter,
        double end,
        float duration
    ) => To<double>(getter, setter, end, duration);

    public static TweenerCore<int> To(TweenGetter<int> getter, TweenSetter<int> setter, int end, float duration) =>
        To<int>(getter, setter, end, duration);

    public static TweenerCore<uint> To(TweenGetter<uint> getter, TweenSetter<uint> setter, uint end, float duration) =>
        To<uint>(getter, setter, end, duration);

    public static TweenerCore<long> To(TweenGetter<long> getter, TweenSetter<long> setter, long end, float duration) =>
        To<long>(getter, setter, end, duration);

    public static TweenerCore<ulong> To(
        TweenGetter<ulong> getter,
        TweenSetter<ulong> setter,
        ulong end,
        float duration
    ) => To<ulong>(getter, setter, end, duration);

    public static TweenerCore<string> To(
        TweenGetter<string> getter,
        TweenSetter<string> setter,
        string end,
        float duration
    ) => To<string>(getter, setter, end, duration);

    public static TweenerCore<Vector2> To(
        TweenGetter<Vector2> getter,
        TweenSetter<Vector2> setter,
        Vector2 end,
        float duration
    ) => To<Vector2>(getter, setter, end, duration);

    public static TweenerCore<Vector3> To(
        TweenGetter<Vector3> getter,
        TweenSetter<Vector3> setter,
        Vector3 end,
        float duration
    ) => To<Vector3>(getter, setter, end, duration);

    public static TweenerCore<Vector4> To(
        TweenGetter<Vector4> getter,
        TweenSetter<Vector4> setter,
        Vector4 end,
        float duration
    ) => To<Vector4>(getter, setter, end, duration);

    public static TweenerCore<Quaternion> To(
        TweenGetter<Quaternion> getter,
        TweenSetter<Quaternion> setter,
        Quaternion end,
        float duration
    ) => To<Quaternion>(getter, setter, end, duration);

    public static TweenerCore<Color> To(
        TweenGetter<Color> getter,
        TweenSetter<Color> setter,
        Color end,
        float duration
    ) => To<Color>(getter, setter, end, duration);

    public static TweenerCore<Rect> To(TweenGetter<Rect> getter, TweenSetter<Rect> setter, Rect end, float duration) =>
        To<Rect>(getter, setter, end, duration);

    public static TweenerCore<RectOffset> To(
        TweenGetter<RectOffset> getter,
        TweenSetter<RectOffset> setter,
        RectOffset end,
        float duration
    ) => To<RectOffset>(getter, setter, end, duration);

    /// <summary>Calls the setter with a number that runs from start to end.</summary>
    public static TweenerCore<float> To(TweenSetter<float> setter, float start, float end, float duration) =>
        To(() => start, value => setter(start = value), end, duration);

    /// <summary>Leads a value through several others. Each is reached some seconds after the one before it.</summary>
    public static TweenerCore<float> Through(
        TweenGetter<float> getter,
        TweenSetter<float> setter,
        float[] values,
        float[] seconds
    ) => Through<float>(getter, setter, values, seconds);

    public static TweenerCore<Vector3> Through(
        TweenGetter<Vector3> getter,
        TweenSetter<Vector3> setter,
        Vector3[] values,
        float[] seconds
    ) => Through<Vector3>(getter, setter, values, seconds);

    private static TweenerCore<T> Through<T>(TweenGetter<T> getter, TweenSetter<T> setter, T[] values, float[] seconds)
    {
        bool areTimes = Array.TrueForAll(seconds, time => time >= 0f && float.IsFinite(time));
        if (values.Length == 0 || values.Length != seconds.Length || !areTimes)
            throw new ArgumentException("A tween through several values needs the seconds to each of them.");
        T[] ends = [.. values];
        float[] times = [.. seconds];
        float total = times.Sum();
        TweenValues<T> arithmetic = TweenValues<T>.Known;
        TweenerCore<T> tween = To<T>(getter, setter, ends[^1], total);
        T End(int index, T start) => tween.IsRelative ? arithmetic.Add(start, ends[index]) : ends[index];
        tween.Interpolate = (start, share) =>
        {
            int next = 0;
            float time = share * total;
            for (; next < ends.Length - 1 && time >= times[next]; next++)
                time -= times[next];
            float part = times[next] > 0f ? time / times[next] : 1f;
            return arithmetic.Blend(next == 0 ? start : End(next - 1, start), End(next, start), part);
        };
        tween.SetEase(Ease.Linear);
        return tween;
    }

    public static TweenerCore<Color> ToAlpha(
        TweenGetter<Color> getter,
        TweenSetter<Color> setter,
        float alpha,
        float duration
    ) => To(getter, color => setter(getter().WithAlpha(color.A)), new(0f, 0f, 0f, alpha), duration);

    /// <summary>
    /// Displaces a value and lets it oscillate back. It adds to what else changes the value meanwhile, as a shake does.
    /// </summary>
    /// <param name="swings">How often the value crosses its start value.</param>
    /// <param name="elasticity">How far it swings to the other side, 0 to 1.</param>
    public static TweenerCore<Vector3> Punch(
        TweenGetter<Vector3> getter,
        TweenSetter<Vector3> setter,
        Vector3 direction,
        float duration,
        int swings = 10,
        float elasticity = 1f
    ) =>
        Around(
            getter,
            setter,
            duration,
            share =>
            {
                float swing = MathF.Sin(share * MathF.Max(1, swings) * Maths.Pi) * (1f - share);
                return direction * (swing < 0f ? swing * elasticity : swing);
            }
        );

    /// <summary>Shakes a value randomly around its start value.</summary>
    /// <param name="fadeOut">Grows weaker towards the end.</param>
    public static TweenerCore<Vector3> Shake(
        TweenGetter<Vector3> getter,
        TweenSetter<Vector3> setter,
        float duration,
        Vector3 strength,
        int perSecond = 10,
        bool fadeOut = true
    )
    {
        int seed = Random.Shared.Next();
        float steps = MathF.Max(2f, MathF.Ceiling(float.IsFinite(duration) ? duration * perSecond : perSecond));
        return Around(
            getter,
            setter,
            duration,
            share =>
            {
                float at = share * steps;
                Vector3 jolt = Vector3.LerpUnclamped(Jolt((int)at), Jolt((int)at + 1), at - MathF.Floor(at));
                return Vector3.Scale(jolt, strength) * (fadeOut ? 1f - share : 1f);
            }
        );

        Vector3 Jolt(int step)
        {
            if (step <= 0 || step >= steps)
                return Vector3.Zero;
            Random random = new(HashCode.Combine(seed, step));
            return new(random.NextSingle() * 2f - 1f, random.NextSingle() * 2f - 1f, random.NextSingle() * 2f - 1f);
        }
    }

    private static TweenerCore<Vector3> Around(
        TweenGetter<Vector3> getter,
        TweenSetter<Vector3> setter,
        float duration,
        Func<float, Vector3> offset
    )
    {
        Vector3 last = Vector3.Zero;
        TweenerCore<Vector3> tween = To(() => last, Displace, Vector3.Zero, duration);
        tween.Interpolate = (_, share) => share >= 1f ? Vector3.Zero : offset(share);
        tween.Undo = () => Displace(Vector3.Zero);
        tween.SetEase(Ease.Linear);
        return tween;

        void Displace(Vector3 by)
        {
            setter(getter() + by - last);
            last = by;
        }
    }

    public static Sequence Sequence() => Engine.Add(new Sequence());

    /// <summary>Calls back after some seconds.</summary>
    public static Tween DelayedCall(float delay, TweenCallback call, bool unscaled = false) =>
        Playing(Sequence().AppendInterval(delay).SetUnscaled(unscaled).SetAutoKill().OnComplete(call));

    private static Tween Playing(Tween tween)
    {
        tween.Play();
        return tween;
    }

    /// <summary>Advances the tweens whose update type is <see cref="UpdateType.Manual"/>.</summary>
    /// <param name="unscaledSeconds">For those that run on real time; by default the same.</param>
    public static void Step(float seconds, float? unscaledSeconds = null) =>
        Engine.Run(UpdateType.Manual, seconds, unscaledSeconds ?? seconds);

    // Each of these returns the number of tweens affected. A null ID or target selects all tweens. A tween inside a
    // sequence takes the whole sequence along; only killing takes out the one.
    public static int Play(object? idOrTarget = null) => Each(idOrTarget, t => t.Play());

    public static int PlayForward(object? idOrTarget = null) => Each(idOrTarget, t => t.PlayForward());

    public static int PlayBackwards(object? idOrTarget = null) => Each(idOrTarget, t => t.PlayBackwards());

    public static int Pause(object? idOrTarget = null) => Each(idOrTarget, t => t.Pause());

    public static int TogglePause(object? idOrTarget = null) => Each(idOrTarget, t => t.TogglePause());

    public static int Flip(object? idOrTarget = null) => Each(idOrTarget, t => t.Flip());

    public static int Restart(object? idOrTarget = null, bool includeDelay = true) =>
        Each(idOrTarget, t => t.Restart(includeDelay));

    public static int Rewind(object? idOrTarget = null, bool includeDelay = true) =>
        Each(idOrTarget, t => t.Rewind(includeDelay));

    public static int SmoothRewind(object? idOrTarget = null) => Each(idOrTarget, t => t.SmoothRewind());

    public static int Goto(object? idOrTarget, float seconds, bool andPlay = false) =>
        Each(idOrTarget, t => t.Goto(seconds, andPlay));

    public static int Complete(object? idOrTarget = null) => Each(idOrTarget, t => t.Complete());

    /// <summary>
    /// Kills the matching tweens, also those inside sequences, and completes them first if asked to. Null matches no
    /// tween here.
    /// </summary>
    public static int Kill(object? idOrTarget, bool complete = false) =>
        idOrTarget is null ? 0 : CallEach(Engine.Find(idOrTarget, includeParts: true), t => t.Kill(complete));

    public static int KillAll(bool complete = false) => Each(null, t => t.Kill(complete));

    /// <summary>True if a tween with this ID or target is playing or waiting for its delay.</summary>
    public static bool IsTweening(object idOrTarget) =>
        Engine.Find(idOrTarget, includeParts: true).Exists(t => t.IsRunning);

    public static int PlayingCount() => Engine.Find(null).Count(t => t.IsPlaying);

    public static List<Tween> Find(object? idOrTarget = null) => Engine.Find(idOrTarget);

    private static int Each(object? idOrTarget, Action<Tween> action) =>
        CallEach(Engine.FindPlayable(idOrTarget), action);

    private static int CallEach(List<Tween> found, Action<Tween> action)
    {
        foreach (Tween tween in found)
            DebugLog.Guard(() => action(tween));
        return found.Count;
    }
}
