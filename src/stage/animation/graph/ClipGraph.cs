namespace Stage.Animation;

/// <summary>
/// Trees of clips, state machines and mixers that drive animators. Create nodes, connect them, give the top one to an
/// output and call <see cref="Play"/>. Nodes stay invalid once they or their graph are destroyed.
/// </summary>
public sealed class ClipGraph(GraphClock clock = GraphClock.GameTime)
{
    private readonly List<GraphNode> nodes = [];
    private readonly List<GraphOutput> outputs = [];

    public GraphClock Clock => clock;
    public bool IsValid { get; private set; } = true;

    /// <summary>Animators ignore a graph that is not playing.</summary>
    public bool IsPlaying { get; private set; }

    internal bool IsEvaluating { get; private set; }

    /// <summary>The state machine of the first such node, if there is one.</summary>
    internal StateMachine? Machine { get; private set; }

    public ClipNode CreateClip(AnimationClip? clip) => Add(new ClipNode(this, clip));

    public MixerNode CreateMixer(int inputCount) => Add(new MixerNode(this, inputCount));

    public LayerMixerNode CreateLayerMixer(int inputCount) => Add(new LayerMixerNode(this, inputCount));

    public StateMachineNode CreateStateMachine(AnimatorController controller)
    {
        if (controller == null)
            throw new ArgumentNullException(nameof(controller));
        StateMachineNode node = Add(new StateMachineNode(this, new(controller)));
        Machine ??= node.Machine;
        return node;
    }

    /// <summary>Binds the graph to an animator, above the outputs that the animator already has.</summary>
    public GraphOutput CreateOutput(Animator? animator, GraphNode? source = null)
    {
        ObjectDisposedException.ThrowIf(!IsValid, this);
        GraphOutput output = new(this, animator) { Source = source };
        outputs.Add(output);
        if (animator != null)
            animator.Attach(output);
        return output;
    }

    public void Play() => IsPlaying = IsValid;

    public void Stop() => IsPlaying = false;

    /// <summary>Advances the graph by some seconds and poses its animators now, even if it is not playing.</summary>
    public void Evaluate(float delta = 0f)
    {
        if (IsEvaluating)
            return;
        IsEvaluating = true;
        try
        {
            foreach (GraphOutput output in outputs)
                output.ExtraDelta += Sanitize.Finite(delta);
            for (int i = 0; i < outputs.Count; i++)
                if (outputs[i].Animator is var animator && animator != null)
                    animator.Update(0f);
        }
        finally
        {
            IsEvaluating = false;
        }
    }

    public void Destroy()
    {
        IsValid = IsPlaying = false;
        foreach (GraphOutput output in outputs)
            if (output.Animator != null)
                output.Animator.Detach(output);
        outputs.Clear();
        while (nodes.Count > 0)
            nodes[^1].Destroy();
    }

    internal void Remove(GraphNode node)
    {
        nodes.RemoveAt(nodes.LastIndexOf(node));
        if (node is StateMachineNode)
            Machine = nodes.OfType<StateMachineNode>().FirstOrDefault()?.Machine;
    }

    private T Add<T>(T node)
        where T : GraphNode
    {
        ObjectDisposedException.ThrowIf(!IsValid, this);
        nodes.Add(node);
        return node;
    }
}
