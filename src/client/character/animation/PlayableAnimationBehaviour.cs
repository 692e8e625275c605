using Stage.Animation;

/// <summary>
/// A graph that shows either the state machine or a loose clip on the whole body. One fade goes between these two
/// sources, another from clip to clip, and a countdown can return to the state machine.
/// </summary>
public class PlayableAnimationBehaviour : PlayableGraphBehaviour
{
    private const int MachinePort = 0;
    private const int ClipsPort = 1;

    /// <summary>How many clips stay loaded.</summary>
    public int clipArraySize = 5;

    private MixerNode? mixerPlayable;
    private ClipPorts? clips;
    private float m_animatorWeight = 1f;

    /// <summary>The active source.</summary>
    private int m_portAnimator;

    /// <summary>The clip that fades out. It equals the target when no fade runs.</summary>
    private int m_portLast = -1;
    private int m_portTarget = -1;

    /// <summary>The target's weight. A new clip starts at the complement, so the very first is shown in full.</summary>
    private float m_weight = -1f;

    /// <summary>The seconds until the state machine takes over; never if it is not positive.</summary>
    private float m_exitTime;

    public override EActiveLayerIndex layerIndex => (EActiveLayerIndex)m_portAnimator;

    private protected override IEnumerable<ClipPorts> AllPorts => clips is null ? [] : [clips];

    /// <summary>Fades back to the state machine.</summary>
    public void PlayAnimator() => m_portAnimator = MachinePort;

    /// <summary>Has the fade back to the state machine half done after some seconds. Negative is never.</summary>
    public void SetExitTime(float exitTime) => m_exitTime = exitTime < 0f ? -1f : exitTime - m_crossTime / 2f;

    /// <summary>Plays a clip from its start. The clips become the source even if there is none of that name.</summary>
    /// <param name="resetExitTime">Returns to the state machine at the end of a clip that does not loop.</param>
    public void PlayClipByTime(string clipName, bool resetExitTime, float crossTime)
    {
        if (!HasGraph)
            return;
        m_crossTime = crossTime;
        m_portAnimator = ClipsPort;
        if (clips!.TryGetPort(clipName, out int port))
            FadeToConnected(port);
        else if (ClipPorts.Load(clipName) is var loaded && loaded != null)
            FadeTo(clips.Connect(clipName, loaded, m_portTarget));
        else
            return;
        ClipNode playable = clips[m_portTarget]!;
        playable.Time = 0;
        playable.Speed = m_ctrlPlayable?.Speed ?? 1f;
        if (resetExitTime && playable.Clip != null && !playable.Clip.IsLooping)
            SetExitTime(playable.Clip.Length);
    }

    protected override void OnInit(ClipGraph graph)
    {
        mixerPlayable = graph.CreateMixer(2);
        graph.CreateOutput(m_animator, mixerPlayable);
        clips = new(graph, clipArraySize, OnClipDestroy);
        mixerPlayable.Connect(ClipsPort, clips.Mixer);
        bool usesOwn = runtimeAnimatorController == null && m_animator != null;
        InitAnimator(mixerPlayable, usesOwn ? m_animator!.Controller : runtimeAnimatorController);
        ClipPorts.ChangeWeight(mixerPlayable, MachinePort, ClipsPort, m_animatorWeight);
    }

    protected override void EachLateFrame()
    {
        if (!HasGraph || isPause)
            return;
        FadeSources();
        FadeClips();
        CountDownToExit();
    }

    private void FadeToConnected(int port)
    {
        // Asking for the clip that fades out reverses the fade from where it stands.
        if (port == m_portLast)
            (m_portLast, m_portTarget, m_weight) = (m_portTarget, port, 1f - m_weight);
        else if (port != m_portTarget)
            FadeTo(port);
    }

    /// <summary>The old target keeps its weight and fades out; what was fading out before is cut.</summary>
    private void FadeTo(int port)
    {
        if (m_weight < 1f)
            clips!.SetWeight(m_portLast, -1, 0f);
        (m_portLast, m_portTarget, m_weight) = (m_portTarget, port, 1f - m_weight);
        clips!.SetWeight(m_portTarget, m_portLast, m_weight);
    }

    private void FadeSources()
    {
        float target = m_portAnimator == MachinePort ? 1f : 0f;
        if (m_animatorWeight == target)
            return;
        m_animatorWeight = Fade(m_animatorWeight, target, m_crossTime, m_timeScale);
        ClipPorts.ChangeWeight(mixerPlayable!, MachinePort, ClipsPort, m_animatorWeight);
    }

    private void FadeClips()
    {
        if (m_portLast == m_portTarget)
            return;
        m_weight = Fade(m_weight, 1f, m_crossTime);
        if (m_weight > FadeEnd)
            m_weight = 1f;
        clips!.SetWeight(m_portTarget, m_portLast, m_weight);
        if (m_weight == 1f)
            m_portLast = m_portTarget;
    }

    private void CountDownToExit()
    {
        if (m_portAnimator != ClipsPort || !(m_exitTime > 0f))
            return;
        m_exitTime -= Time.Delta * m_timeScale;
        if (m_exitTime <= 0f)
            PlayAnimator();
    }
}
