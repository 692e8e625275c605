namespace Stage.Animation;

/// <summary>Runs a state machine in a <see cref="ClipGraph"/>.</summary>
public sealed class StateMachineNode : GraphNode
{
    internal StateMachineNode(ClipGraph graph, StateMachine machine)
        : base(graph) => Machine = machine;

    public StateMachine Machine { get; }

    internal override void AddTo(Pose pose, float weight) => Machine.AddTo(pose, weight);

    private protected override void Step(double delta, List<StateMachine> running)
    {
        Machine.Advance(delta);
        running.Add(Machine);
    }

    private protected override void WhenDestroyed() => Machine.Stop();
}
