namespace Stage.Animation;

/// <summary>Connects the top node of a tree in a <see cref="ClipGraph"/> to an animator.</summary>
public sealed class GraphOutput
{
    internal GraphOutput(ClipGraph graph, Animator? animator) => (Graph, Animator) = (graph, animator);

    public ClipGraph Graph { get; }
    public Animator? Animator { get; }
    public GraphNode? Source { get; set; }

    /// <summary>How far the output covers the animator's state machine and its earlier outputs, from 0 to 1.</summary>
    public float Weight
    {
        get;
        set => field = Sanitize.Weight(value);
    } = 1f;

    internal bool IsActive => (Graph.IsPlaying || Graph.IsEvaluating) && Source is { IsValid: true };

    /// <summary>Seconds from <see cref="ClipGraph.Evaluate"/> that the next update adds.</summary>
    internal double ExtraDelta { get; set; }

    /// <summary>Advances the tree and lays it over the pose. Returns false if the output is not active.</summary>
    internal bool Run(Pose pose, double delta, List<StateMachine> running)
    {
        delta = ExtraDelta + (Graph.Clock == GraphClock.GameTime ? delta : 0);
        ExtraDelta = 0;
        if (!IsActive)
            return false;
        Source!.Advance(delta, running);
        Source.Overlay(pose, Weight, null);
        return true;
    }
}
