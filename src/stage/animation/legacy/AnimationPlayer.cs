using Stage.Animation;

namespace Stage;

/// <summary>
/// Plays clips by name, without a state machine: for doors, props and effects. Values that no playing clip animates are
/// left as they are, so an object stays in the last pose of a clip that has ended.
/// </summary>
public sealed class AnimationPlayer : AnimatingBehaviour
{
    private const float DefaultFade = 0.3f;

    private readonly List<AnimationState> states = [];
    private readonly List<(AnimationState State, float Fade, AnimationPlay Mode)> queue = [];
    private readonly List<AnimationState> byLayer = [];
    private bool startsAutomatically;

    /// <summary>The default clip. Setting it also adds a state for it.</summary>
    public AnimationClip? Clip
    {
        get;
        set
        {
            field = value;
            if (value != null && GetClip(value.Name) != value)
                AddClip(value, value.Name);
        }
    }

    /// <summary>The clips that have states. Assigning adds a state for each, named after the clip.</summary>
    public AnimationClip?[] Clips
    {
        get => [.. states.Where(state => !state.IsTemporary).Select(state => state.Clip)];
        set
        {
            foreach (AnimationClip? clip in value ?? [])
                if (clip != null)
                    AddClip(clip, clip.Name);
        }
    }

    /// <summary>
    /// Plays the default clip whenever the component becomes active, unless code starts another first.
    /// </summary>
    public bool PlayAutomatically { get; set; } = true;

    /// <summary>The mode for clips and states that have none of their own.</summary>
    public AnimationWrap Wrap { get; set; }
    public bool IsAnyPlaying => states.Exists(static state => state.Enabled);

    /// <summary>Returns the state of that name, or null.</summary>
    public AnimationState? this[string name] => states.Find(state => state.Name == name && !state.IsTemporary);

    /// <summary>Adds a state for a clip, replacing one of the same name.</summary>
    public void AddClip(AnimationClip clip, string name)
    {
        if (clip == null)
            throw new ArgumentNullException(nameof(clip));
        RemoveClip(name);
        states.Add(new(this, clip, name));
    }

    public void RemoveClip(string name) => Remove(state => state.Name == name);

    public void RemoveClip(AnimationClip clip) => Remove(state => state.Clip == clip);

    public AnimationClip? GetClip(string name) => this[name]?.Clip;

    public int GetClipCount() => Clips.Length;

    public bool IsPlaying(string name) => states.Exists(state => state.Enabled && state.Name == name);

    /// <summary>Plays the default clip. Returns false if there is none.</summary>
    public bool Play() => Clip != null && Play(Clip.Name);

    /// <summary>Plays a state from its current time, without a fade. Returns false if there is no such state.</summary>
    public bool Play(string name, AnimationPlay mode = AnimationPlay.StopSameLayer) => Start(Find(name), 0f, mode);

    public void CrossFade(string name, float seconds = DefaultFade, AnimationPlay mode = AnimationPlay.StopSameLayer) =>
        Start(Find(name), seconds, mode);

    /// <summary>Fades one state to a weight, and leaves the others alone.</summary>
    public void Blend(string name, float weight = 1f, float seconds = DefaultFade) =>
        Find(name)?.FadeTo(weight, seconds);

    /// <summary>
    /// Plays a copy of a state once the others have ended. Returns the copy, or null for an unknown name.
    /// </summary>
    public AnimationState? PlayQueued(
        string name,
        AnimationQueue when = AnimationQueue.CompleteOthers,
        AnimationPlay mode = AnimationPlay.StopSameLayer
    ) => CrossFadeQueued(name, 0f, when, mode);

    /// <summary>Like <see cref="PlayQueued"/>, with a fade that ends when the others do.</summary>
    public AnimationState? CrossFadeQueued(
        string name,
        float seconds = DefaultFade,
        AnimationQueue when = AnimationQueue.CompleteOthers,
        AnimationPlay mode = AnimationPlay.StopSameLayer
    )
    {
        if (Find(name)?.CopyForQueue() is not { } copy)
            return null;
        if (when == AnimationQueue.PlayNow)
            Start(copy, seconds, mode);
        else
            queue.Add((copy, seconds > 0f ? seconds : 0f, mode));
        return copy;
    }

    /// <summary>Stops and rewinds all states, and empties the queue.</summary>
    public void Stop()
    {
        startsAutomatically = false;
        queue.Clear();
        states.ForEach(static state => state.Stop());
    }

    public void Stop(string name)
    {
        queue.RemoveAll(queued => queued.State.Name == name);
        foreach (AnimationState state in states.Where(state => state.Name == name))
            state.Stop();
    }

    public void Rewind() => states.ForEach(static state => state.Time = 0f);

    public void Rewind(string name) => this[name]?.Time = 0f;

    /// <summary>Writes the pose of the enabled states now, without advancing them.</summary>
    public void Sample() => Run(0f, false);

    private protected override void Joined()
    {
        base.Joined();
        startsAutomatically = true;
    }

    private protected override void Left()
    {
        if (!Owner.ActiveInHierarchy)
            Stop();
    }

    private protected override void Animate(Rig rig, float delta)
    {
        if (startsAutomatically && PlayAutomatically && !IsAnyPlaying)
            Play();
        startsAutomatically = false;
        StartQueued();
        byLayer.Clear();
        foreach (AnimationState state in states)
        {
            if (state.Clip == null)
                state.Stop();
            if (!state.Enabled)
                continue;
            state.Advance(delta);
            int index = byLayer.Count;
            while (index > 0 && byLayer[index - 1].Layer > state.Layer)
                index--;
            byLayer.Insert(index, state);
        }
        if (byLayer.Count > 0)
            WritePose(rig);
        foreach (AnimationState state in byLayer)
            if (delta > 0f && state.Remaining <= 0)
                state.Stop();
        states.RemoveAll(static state => state.IsTemporary && !state.Enabled);
        rig.RaiseEvents();
    }

    private void WritePose(Rig rig)
    {
        using Pose pose = Pose.Rent(rig);
        for (int next = 0; next < byLayer.Count; )
        {
            using Pose layer = Pose.Rent(rig);
            for (int number = byLayer[next].Layer; next < byLayer.Count && byLayer[next].Layer == number; next++)
            {
                AnimationState state = byLayer[next];
                if (state.BlendMode == AnimationBlend.Additive || state.Weight == 0f)
                    continue;
                using Pose one = Pose.Rent(rig);
                one.AddClip(state.Clip, state.Stretch, 1f);
                layer.Add(one, state.Weight, state.Mask);
            }
            pose.Overlay(layer, 1f);
        }
        foreach (AnimationState state in byLayer)
            if (state.BlendMode == AnimationBlend.Additive && state.Weight > 0f)
                pose.AddDifference(state.Clip, state.Stretch, state.Weight, state.Mask);
        rig.WriteAnimated(pose);
    }

    private void StartQueued()
    {
        if (queue.Count == 0)
            return;
        var (next, fade, mode) = queue[0];
        foreach (AnimationState state in states)
            if (state.Enabled && Displaces(next, state, mode) && state.Remaining > fade)
                return;
        queue.RemoveAt(0);
        FadeIn(next, fade, mode);
    }

    /// <summary>Playing a clip that does not exist does nothing, so a misspelt name is pointed out here.</summary>
    private AnimationState? Find(string name)
    {
        AnimationState? state = this[name];
        if (state is null)
            DebugLog.Hint($"The animation player of {Name} has no clip \"{name}\".");
        return state;
    }

    private bool Start(AnimationState? state, float seconds, AnimationPlay mode)
    {
        if (state is null)
            return false;
        queue.RemoveAll(queued => Displaces(state, queued.State, mode));
        FadeIn(state, seconds, mode);
        return true;
    }

    private void FadeIn(AnimationState state, float seconds, AnimationPlay mode)
    {
        foreach (AnimationState other in states)
            if (other.Enabled && Displaces(state, other, mode))
                other.FadeTo(0f, seconds, thenStop: true);
        if (state.IsTemporary)
            states.Add(state);
        state.FadeTo(1f, seconds);
    }

    private static bool Displaces(AnimationState state, AnimationState other, AnimationPlay mode) =>
        !ReferenceEquals(state, other) && (mode == AnimationPlay.StopAll || state.Layer == other.Layer);

    private void Remove(Predicate<AnimationState> match)
    {
        states.RemoveAll(match);
        queue.RemoveAll(queued => match(queued.State));
    }
}
