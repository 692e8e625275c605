using Stage.Animation;

/// <summary>
/// A graph that lays loose clips over the state machine, either on the whole body or on its two halves, of which the
/// lower one gives way to the state machine as the character runs. A layer is entered at once and left by a fade.
/// </summary>
public partial class PlayableLayerBehaviour : PlayableGraphBehaviour
{
    private const int UpPort = 1;
    private const int DownPort = 2;
    private const int FullPort = 3;

    /// <summary>The lower half takes its goal weight at once when it is this near.</summary>
    private const float DownlayerSnap = 0.05f;

    /// <summary>The float parameter that takes the clip off the lower half, fully at 1. Empty for none.</summary>
    public string downlayerKey = "RunSpeed";

    /// <summary>The rate per second at which the lower half follows that parameter.</summary>
    public float downlayerSmooth = 8f;
    public PlayableClipLayer uplayer = new();
    public PlayableClipLayer downlayer = new();
    public PlayableClipLayer fulllayer = new();

    private LayerMixerNode? m_mainMixerPlayable;
    private EActiveLayerIndex m_layerIndex;
    private EActiveLayerIndex m_targetLayerIndex;
    private float m_mixerWeight;
    private float m_downlayerWeight;

    /// <summary>The game time at which the state machine takes over; -1 is never, 0 is not set.</summary>
    private float m_exitTime;

    public override EActiveLayerIndex layerIndex => m_layerIndex;

    private protected override IEnumerable<ClipPorts> AllPorts =>
        HasGraph ? [uplayer.Ports, downlayer.Ports, fulllayer.Ports] : [];

    private float DownlayerGoal =>
        string.IsNullOrEmpty(downlayerKey) || Machine is null
            ? 1f
            : 1f - Maths.Clamp01(Machine.GetFloat(Animator.StringToHash(downlayerKey)));

    /// <summary>Fades back to the state machine, if a clip is shown.</summary>
    public void PlayAnimator()
    {
        if (m_layerIndex != EActiveLayerIndex.Base)
            m_targetLayerIndex = EActiveLayerIndex.Base;
    }

    /// <summary>Has the fade back to the state machine half done after some seconds. Negative is never.</summary>
    public void SetExitTime(float exitTime) => m_exitTime = exitTime < 0f ? -1f : Time.Now + exitTime;

    /// <summary>Plays a clip from its start. The layer is shown even if there is no clip of that name.</summary>
    /// <param name="crossTime">The duration of the next fade, to the state machine or to another clip.</param>
    /// <param name="resetExitTime">Returns to the state machine at the end of a clip that does not loop.</param>
    public void PlayClipByTime(string clipName, EActiveLayerIndex layer, float crossTime, bool resetExitTime)
    {
        if (!HasGraph || layer is not (EActiveLayerIndex.MixUpAndDown or EActiveLayerIndex.Full))
            return;
        bool isShown = layer == m_layerIndex;
        float fadeTime = isShown ? m_crossTime : 0f;
        if (layer == EActiveLayerIndex.Full)
        {
            fulllayer.PlayClip(clipName, resetExitTime, fadeTime);
            SetInputWeight(FullPort, 1f);
        }
        else
        {
            uplayer.PlayClip(clipName, resetExitTime, fadeTime);
            downlayer.PlayClip(clipName, resetExitTime, fadeTime);
            SetInputWeight(UpPort, 1f);
            if (!isShown)
                m_downlayerWeight = DownlayerGoal;
            SetInputWeight(DownPort, m_downlayerWeight);
        }
        // No switch will follow that could end a fade-out, or hide a layer that was requested earlier in this frame.
        if (isShown)
            Show(layer);
        m_targetLayerIndex = layer;
        m_crossTime = crossTime;
    }

    protected override void OnInit(ClipGraph graph)
    {
        m_mainMixerPlayable = graph.CreateLayerMixer(4);
        graph.CreateOutput(m_animator, m_mainMixerPlayable);
        SetInputWeight(0, 1f);
        InitAnimator(m_mainMixerPlayable, runtimeAnimatorController);
        (uplayer ??= new()).Init(this, UpPort);
        (downlayer ??= new()).Init(this, DownPort);
        (fulllayer ??= new()).Init(this, FullPort);
    }

    protected override void EachFrame()
    {
        if (!HasGraph || isPause)
            return;
        AnimatorCrossFade();
        if (m_layerIndex == EActiveLayerIndex.MixUpAndDown)
            BlendDownlayer();
        uplayer.ProcessCrossFade();
        downlayer.ProcessCrossFade();
        fulllayer.ProcessCrossFade();
        if (m_exitTime > 0f && Time.Now > m_exitTime - m_crossTime / 2f)
            PlayAnimator();
    }

    private void AnimatorCrossFade()
    {
        if (m_layerIndex == m_targetLayerIndex)
            return;
        if (m_targetLayerIndex == EActiveLayerIndex.Base)
        {
            m_mixerWeight = Fade(m_mixerWeight, 0f, m_crossTime, m_timeScale);
            SetInputWeight(m_layerIndex == EActiveLayerIndex.Full ? FullPort : UpPort, m_mixerWeight);
            if (m_mixerWeight > 0f)
                return;
        }
        Show(m_targetLayerIndex);
    }

    private void Show(EActiveLayerIndex layer)
    {
        m_layerIndex = layer;
        m_mixerWeight = layer == EActiveLayerIndex.Base ? 0f : 1f;
        SetInputWeight(UpPort, layer == EActiveLayerIndex.MixUpAndDown ? 1f : 0f);
        SetInputWeight(FullPort, layer == EActiveLayerIndex.Full ? 1f : 0f);
        if (layer != EActiveLayerIndex.MixUpAndDown)
            SetInputWeight(DownPort, 0f);
    }

    private void BlendDownlayer()
    {
        float goal = DownlayerGoal;
        bool snaps = string.IsNullOrEmpty(downlayerKey) || MathF.Abs(m_downlayerWeight - goal) <= DownlayerSnap;
        m_downlayerWeight = snaps ? goal : Maths.Lerp(m_downlayerWeight, goal, downlayerSmooth * Time.Delta);
        SetInputWeight(DownPort, m_downlayerWeight * m_mixerWeight);
    }

    private void SetInputWeight(int port, float weight) => m_mainMixerPlayable!.SetInputWeight(port, weight);
}
