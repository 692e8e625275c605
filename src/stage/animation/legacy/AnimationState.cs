using Stage.Animation;

namespace Stage;

/// <summary>The playback of one clip in an <see cref="AnimationPlayer"/>.</summary>
public sealed class AnimationState : TrackedReference
{
    private readonly AnimationPlayer player;
    private double time;
    private double previous;
    private float fadeTarget;

    /// <summary>The change of weight in a second, or 0 if the state is not fading.</summary>
    private float fadeRate;
    private bool stopsWhenFaded;

    internal AnimationState(AnimationPlayer player, AnimationClip clip, string name)
        : base(player, new object())
    {
        this.player = player;
        Clip = clip;
        Name = name;
    }

    public string Name { get; set; }
    public AnimationClip Clip { get; }
    public float Length => Clip.Length;
    public bool Enabled { get; set; }
    public AnimationWrap Wrap { get; set; }
    public AnimationBlend BlendMode { get; set; }

    /// <summary>Higher layers cover lower ones.</summary>
    public int Layer { get; set; }

    public float Weight
    {
        get;
        set => field = Sanitize.Weight(value);
    }

    /// <summary>Seconds since the clip's start, not wrapped.</summary>
    public float Time
    {
        get => (float)time;
        set => time = previous = Sanitize.Finite(value, time);
    }
    public float NormalizedTime
    {
        get => Length > 0f ? Time / Length : 0f;
        set => Time = value * Length;
    }
    public float Speed
    {
        get;
        set => field = Sanitize.Finite(value, field);
    } = 1f;

    /// <summary>The speed in lengths of the clip a second.</summary>
    public float NormalizedSpeed
    {
        get => Length > 0f ? Speed / Length : 0f;
        set => Speed = value * Length;
    }

    internal BodyMask? Mask { get; private set; }

    /// <summary>A copy made for the queue, which is removed when it stops.</summary>
    internal bool IsTemporary { get; private init; }
    internal ClipTime Stretch => new(previous, time, Length, EffectiveWrap);

    /// <summary>The seconds until the state ends, which is infinite if it never does.</summary>
    internal double Remaining =>
        EffectiveWrap is AnimationWrap.Once or AnimationWrap.Default && Speed != 0f
            ? (Speed > 0f ? Length - time : time) / Math.Abs(Speed)
            : double.PositiveInfinity;

    private AnimationWrap EffectiveWrap =>
        Wrap != AnimationWrap.Default ? Wrap
        : Clip.Wrap != AnimationWrap.Default ? Clip.Wrap
        : player.Wrap;

    /// <summary>Limits the state to the given nodes, which by default include their descendants.</summary>
    public void AddMixingTransform(SceneNode node, bool recursive = true)
    {
        string[] without = Mask == null ? [] : Mask.Without;
        Mask = new()
        {
            With = Mask == null ? [node.Name] : [.. Mask.With.Union([node.Name])],
            Without =
            [
                .. without
                    .Except([node.Name])
                    .Union(
                        recursive ? [] : node.Children.Select(child => child.Name).Except(Mask == null ? [] : Mask.With)
                    ),
            ],
        };
    }

    public void RemoveMixingTransform(SceneNode node)
    {
        if (Mask == null)
            return;
        string[] with = [.. Mask.With.Except([node.Name])];
        string[] without = [.. Mask.Without.Except(node.Children.Select(child => child.Name))];
        Mask = with.Length == 0 ? null : new() { With = with, Without = without };
    }

    internal AnimationState CopyForQueue() =>
        new(player, Clip, Name)
        {
            Wrap = Wrap,
            BlendMode = BlendMode,
            Layer = Layer,
            Speed = Speed,
            Time = Speed < 0f ? Length : 0f,
            Mask = Mask,
            IsTemporary = true,
        };

    internal void FadeTo(float weight, float seconds, bool thenStop = false)
    {
        weight = Sanitize.Weight(weight);
        // Code that asks for the same fade in every frame must not slow it down.
        float rateSoFar = Enabled && weight == fadeTarget ? fadeRate : 0f;
        Enabled = true;
        fadeTarget = weight;
        stopsWhenFaded = thenStop;
        fadeRate = seconds > 0f ? MathF.Max(MathF.Abs(weight - Weight) / seconds, rateSoFar) : 0f;
        if (fadeRate > 0f)
            return;
        Weight = fadeTarget;
        if (thenStop)
            Stop();
    }

    internal void Stop()
    {
        Enabled = stopsWhenFaded = false;
        Time = Weight = fadeRate = 0f;
    }

    internal void Advance(float delta)
    {
        previous = time;
        time += (double)delta * Speed;
        if (fadeRate == 0f || delta == 0f)
            return;
        Weight += Math.Clamp(fadeTarget - Weight, -fadeRate * delta, fadeRate * delta);
        if (Maths.Approximately(Weight, fadeTarget))
            FadeTo(fadeTarget, 0f, stopsWhenFaded);
    }
}
