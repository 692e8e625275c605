using System.Runtime.InteropServices;

namespace Stage.Animation;

/// <summary>One layer of a running state machine: the states that play, and the cross-fade between them.</summary>
internal sealed class MachineLayer
{
    /// <summary>
    /// Interrupted fades keep their states playing so that the pose does not jump, but only this many.
    /// </summary>
    private const int MaxPlaying = 8;

    private readonly StateMachine machine;
    private readonly int index;
    private readonly StateHook[] layerHooks;
    private readonly State[] states;

    /// <summary>
    /// Oldest first. During a fade the last one is the next state, and the one before it the current state.
    /// </summary>
    private readonly List<Playback> playing = [];
    private TransitionDefinition? transition;
    private float fadeDuration;
    private double fadeElapsed;

    /// <summary>The last fade that code has asked for, and when.</summary>
    private (int State, float Time)? asked;
    private int askedInTurn;

    private readonly record struct State(int NameHash, int PathHash, int TagHash, StateHook[] Hooks);

    private struct Playback
    {
        public int State;

        /// <summary>The normalized time before and after the last update.</summary>
        public double Previous;
        public double Time;

        /// <summary>Its part of the weight that is fading out.</summary>
        public float Share;
        public bool IsNew;
    }

    public MachineLayer(StateMachine machine, LayerDefinition definition, int index)
    {
        this.machine = machine;
        this.index = index;
        Definition = definition;
        Weight = index == 0 ? 1f : Sanitize.Weight(definition.Weight);
        layerHooks = Array.ConvertAll(definition.Behaviours, hook => hook.Copy());
        states = Array.ConvertAll(
            definition.States,
            state => new State(
                Animator.StringToHash(state.Name),
                Animator.StringToHash($"{definition.Name}.{state.Name}"),
                Animator.StringToHash(state.Tag),
                [.. layerHooks, .. state.Behaviours.Select(hook => hook.Copy())]
            )
        );
        machine.Calls.Add(layerHooks, HookKind.MachineEntered, default, index);
        Start(0, 0f, 0f);
    }

    public LayerDefinition Definition { get; }
    public float Weight { get; set; }
    public bool IsFading => playing.Count > 1;
    public IEnumerable<StateHook> Hooks => states.SelectMany(state => state.Hooks);
    public AnimatorStateInfo CurrentInfo => Describe(playing[Current]);
    public AnimatorStateInfo NextInfo => IsFading ? Describe(playing[^1]) : default;
    public AnimationClip? CurrentClip => ClipOf(playing[Current].State);
    public AnimationClip? LatestClip => ClipOf(playing[^1].State);

    /// <summary>How many lengths of its clip the latest state has played, before and after the last update.</summary>
    public (double Before, double Now) LatestPlayed => (Math.Abs(playing[^1].Previous), Math.Abs(playing[^1].Time));

    /// <summary>Counts the states that were entered.</summary>
    public int Entries { get; private set; }

    public AnimatorTransitionInfo TransitionInfo
    {
        get
        {
            if (!IsFading)
                return default;
            string from = Definition.States[playing[Current].State].Name;
            string to = Definition.States[playing[^1].State].Name;
            return new()
            {
                NameHash = Animator.StringToHash($"{from} -> {to}"),
                FullPathHash = Animator.StringToHash($"{Definition.Name}.{from} -> {Definition.Name}.{to}"),
                UserNameHash = Animator.StringToHash(transition?.Name),
                Duration = fadeDuration,
                NormalizedTime = Progress,
                AnyState = transition?.From == TransitionDefinition.AnyState,
            };
        }
    }

    private int Current => Math.Max(0, playing.Count - 2);
    private float Progress => IsFading ? (float)(fadeElapsed / fadeDuration) : 1f;
    private Span<Playback> Playing => CollectionsMarshal.AsSpan(playing);

    public int IndexOf(int hash)
    {
        for (int i = 0; i < states.Length; i++)
            if (states[i].NameHash == hash || states[i].PathHash == hash)
                return i;
        return -1;
    }

    public bool IsSettledIn(int state) => !IsFading && playing[0].State == state;

    public float ClipLength(int state) => LengthOf(ClipOf(state));

    /// <summary>Enters a state for code, which may ask for the same fade in every frame or fixed step.</summary>
    public void FadeTo(int state, float normalizedTime, float duration)
    {
        int turn = StageHost.Current.Clock.Turn;
        bool isRepeated =
            duration > 0f
            && playing[^1].State == state
            && asked == (state, normalizedTime)
            && Math.Abs(turn - askedInTurn) <= 1;
        (asked, askedInTurn) = ((state, normalizedTime), turn);
        if (!isRepeated)
            Start(state, normalizedTime, duration);
    }

    /// <summary>Enters a state, with a cross-fade if the duration is positive.</summary>
    public void Start(int state, float normalizedTime, float duration, TransitionDefinition? cause = null)
    {
        Entries++;
        bool fades = Sanitize.Finite(duration) > 0f;
        if (IsFading)
            Queue(playing[Current], HookKind.StateExited);
        if (fades)
            FreezeWeights();
        else if (playing.Count > 0)
        {
            Queue(playing[^1], HookKind.StateExited);
            playing.Clear();
        }
        float time = Sanitize.Finite(normalizedTime);
        playing.Add(
            new()
            {
                State = state,
                Previous = time,
                Time = time,
                IsNew = true,
            }
        );
        (transition, fadeDuration, fadeElapsed) = (cause, duration, 0);
        Queue(playing[^1], HookKind.StateEntered);
    }

    public void Advance(double delta)
    {
        foreach (ref Playback playback in Playing)
        {
            double step = delta * Definition.States[playback.State].Speed / ClipLength(playback.State);
            playback.Previous = playback.Time;
            playback.Time = Sanitize.Finite(playback.Time + step, playback.Time);
        }
        fadeElapsed += Math.Abs(delta);
        if (IsFading && !(fadeElapsed < fadeDuration))
        {
            Queue(playing[Current], HookKind.StateExited);
            playing.RemoveRange(0, playing.Count - 1);
        }
        if (!TryTransitions(TransitionDefinition.AnyState) && !IsFading)
            TryTransitions(playing[0].State);
    }

    public void AddTo(Pose pose, float weight)
    {
        for (int i = 0; i < playing.Count; i++)
        {
            Playback playback = playing[i];
            AnimationClip? clip = ClipOf(playback.State);
            if (clip == null)
                continue;
            pose.AddClip(clip, StretchOf(playback.State, clip, playback.Previous, playback.Time), weight * Share(i));
        }
    }

    /// <summary>The clips that have some weight, oldest first.</summary>
    public List<(AnimationClip Clip, float Weight)> ListClips()
    {
        List<(AnimationClip, float)> clips = [];
        for (int i = 0; i < playing.Count; i++)
        {
            AnimationClip? clip = ClipOf(playing[i].State);
            if (clip != null)
                clips.Add((clip, Share(i)));
        }
        return clips;
    }

    /// <summary>What is left of the latest state's clip until it has played a number of its lengths.</summary>
    public ClipTime LatestUntil(AnimationClip clip, double played)
    {
        Playback latest = playing[^1];
        bool isBackwards = Definition.States[latest.State].Speed < 0f;
        return StretchOf(latest.State, clip, latest.Time, isBackwards ? -played : played);
    }

    public void QueueUpdateHooks(bool withIk)
    {
        foreach (ref Playback playback in Playing[Current..])
        {
            if (!playback.IsNew)
                Queue(playback, HookKind.StateUpdated);
            playback.IsNew = false;
            Queue(playback, HookKind.StateMoved);
            if (withIk && Definition.IkPass)
                Queue(playback, HookKind.StateIk);
        }
    }

    public void QueueExitHooks()
    {
        foreach (Playback playback in Playing[Current..])
            Queue(playback, HookKind.StateExited);
        machine.Calls.Add(layerHooks, HookKind.MachineExited, default, index);
    }

    /// <summary>The weight of one of the states that play. All weights sum to 1.</summary>
    private float Share(int index) => index == playing.Count - 1 ? Progress : playing[index].Share * (1f - Progress);

    /// <param name="from">In lengths of the clip, like <paramref name="to"/>.</param>
    private ClipTime StretchOf(int state, AnimationClip clip, double from, double to)
    {
        float length = LengthOf(clip);
        // A state that runs backwards starts at the clip's end.
        double start = Definition.States[state].Speed < 0f ? length : 0;
        return new(start + from * length, start + to * length, clip.Length, clip.Wrap);
    }

    private static float LengthOf(AnimationClip? clip) => clip != null && clip.Length > 0f ? clip.Length : 1f;

    private AnimationClip? ClipOf(int state) => machine.Controller.ClipFor(Definition.States[state].Clip);

    /// <summary>Makes the present blend the thing that fades out.</summary>
    private void FreezeWeights()
    {
        float progress = Progress;
        foreach (ref Playback playback in Playing)
            playback.Share *= 1f - progress;
        Playing[^1].Share = progress;
        if (playing.Count < MaxPlaying)
            return;
        Playing[1].Share += playing[0].Share;
        playing.RemoveAt(0);
    }

    private bool TryTransitions(int from)
    {
        Playback latest = playing[^1];
        foreach (TransitionDefinition candidate in Definition.Transitions)
        {
            if (candidate.From != from || (candidate.ExitTime is { } exit && !HasReached(latest, exit)))
                continue;
            // Without a trigger, a transition from any state would restart its own target in every frame.
            bool reenters = from == TransitionDefinition.AnyState && candidate.To == latest.State;
            if (!machine.TryTake(candidate, needsTrigger: reenters))
                continue;
            Start(candidate.To, 0f, candidate.Fade, candidate);
            return true;
        }
        return false;
    }

    private bool HasReached(Playback playback, float exitTime)
    {
        var (previous, time) = (Math.Abs(playback.Previous), Math.Abs(playback.Time));
        AnimationClip? clip = ClipOf(playback.State);
        return exitTime < 1f && clip != null && clip.IsLooping
            ? Math.Floor(time - exitTime) > Math.Floor(previous - exitTime)
            : time >= exitTime;
    }

    private void Queue(in Playback playback, HookKind kind)
    {
        if (states[playback.State].Hooks is { Length: > 0 } hooks)
            machine.Calls.Add(hooks, kind, Describe(playback), index);
    }

    private AnimatorStateInfo Describe(Playback playback)
    {
        State state = states[playback.State];
        AnimationClip? clip = ClipOf(playback.State);
        float speed = Definition.States[playback.State].Speed;
        return new()
        {
            ShortNameHash = state.NameHash,
            FullPathHash = state.PathHash,
            TagHash = state.TagHash,
            NormalizedTime = (float)(speed < 0f ? -playback.Time : playback.Time),
            Length = LengthOf(clip) / (speed == 0f ? 1f : MathF.Abs(speed)),
            Speed = speed,
            Loop = clip != null && clip.IsLooping,
        };
    }
}
