using System.Collections;
using System.Diagnostics.CodeAnalysis;
using Stage.Animation;

/// <summary>
/// What the plain and the layered playable animator share: a clip graph on the object's <see cref="Animator"/> that
/// runs the character's state machine and lays loose clips over it.
/// </summary>
public abstract partial class PlayableGraphBehaviour : ScriptComponent, IPlayableLayerGetter
{
    /// <summary>A fade between two clips is completed at once beyond this weight.</summary>
    internal const float FadeEnd = 0.95f;

    /// <summary>The state machine to run in the graph. It is read once, by <see cref="Init"/>.</summary>
    public AnimatorController? runtimeAnimatorController;

    protected Animator? m_animator;
    protected ClipGraph? playableGraph;
    protected StateMachineNode? m_ctrlPlayable;

    /// <summary>The seconds that the current fade takes.</summary>
    protected float m_crossTime;
    protected float m_timeScale = 1f;
    protected bool isPause;
    private AnimatorCulling? lastCullMode;
    private bool m_inited;

    public abstract EActiveLayerIndex layerIndex { get; }

    /// <summary>False before <see cref="Init"/> and after <see cref="Dispose"/>.</summary>
    [MemberNotNullWhen(true, nameof(playableGraph))]
    protected bool HasGraph => playableGraph is { IsValid: true };

    private protected abstract IEnumerable<ClipPorts> AllPorts { get; }

    /// <summary>Builds the graph and poses the character. Only the first call does anything.</summary>
    public void Init()
    {
        if (m_inited)
            return;
        m_inited = true;
        m_animator = GetComponent<Animator>();
        playableGraph = new(GraphClock.GameTime);
        OnInit(playableGraph);
        playableGraph.Play();
        playableGraph.Evaluate();
    }

    /// <summary>Releases the clips and the graph for good.</summary>
    public void Dispose()
    {
        if (!HasGraph)
            return;
        foreach (ClipPorts ports in AllPorts)
            ports.Release();
        m_ctrlPlayable = null;
        playableGraph.Destroy();
    }

    /// <summary>Creates the graph's nodes and its output.</summary>
    protected abstract void OnInit(ClipGraph graph);

    protected virtual void OnClipDestroy(AnimationClip? clip) { }

    protected override void WhenStarted() => Init();

    protected override void WhenDestroyed() => Dispose();

    /// <summary>Runs a state machine on the first input of a mixer.</summary>
    protected void InitAnimator(MixerNode mixer, AnimatorController? controller)
    {
        if (controller == null)
            return;
        m_ctrlPlayable = mixer.Graph.CreateStateMachine(controller);
        mixer.Connect(0, m_ctrlPlayable);
    }

    /// <summary>Moves the weight of a fade by one frame. A fade without a duration arrives at once.</summary>
    internal static float Fade(float weight, float target, float duration, float timeScale = 1f) =>
        duration > 0f ? Maths.MoveTowards(weight, target, Time.Delta / duration * MathF.Max(timeScale, 0f)) : target;

    /// <summary>Does nothing before <see cref="Init"/>, which would leave only half of a pause.</summary>
    protected void SetPaused(bool paused)
    {
        if (!HasGraph || paused == isPause)
            return;
        isPause = paused;
        m_timeScale = paused ? 0f : 1f;
        foreach (GraphNode playable in Playables)
        {
            if (paused)
                playable.Pause();
            else
                playable.Play();
        }
    }

    /// <summary>The state machine and all connected clips.</summary>
    protected IEnumerable<GraphNode> Playables =>
        AllPorts.SelectMany(ports => ports.Playables).Prepend<GraphNode?>(m_ctrlPlayable).OfType<GraphNode>();

    /// <summary>Has a new character posed even while it is out of view, until <see cref="RestoreCulling"/>.</summary>
    protected void SuspendCulling()
    {
        if (m_animator == null)
            return;
        lastCullMode = m_animator.Culling;
        m_animator.Culling = AnimatorCulling.AlwaysAnimate;
    }

    protected IEnumerator RestoreCulling()
    {
        yield return null;
        yield return null;
        if (m_animator != null && lastCullMode is { } mode)
            m_animator.Culling = mode;
    }
}
