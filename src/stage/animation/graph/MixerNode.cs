namespace Stage.Animation;

/// <summary>
/// Blends its inputs by their weights, which start at 0. Weights that add up to more than 1 are normalized; if they add
/// up to less, what lies below shows through, or the rest pose.
/// </summary>
public class MixerNode : GraphNode
{
    private protected readonly GraphNode?[] Inputs;
    private protected readonly float[] Weights;

    internal MixerNode(ClipGraph graph, int inputCount)
        : base(graph)
    {
        Inputs = new GraphNode?[inputCount];
        Weights = new float[inputCount];
    }

    public int InputCount => Inputs.Length;

    public GraphNode? GetInput(int port) => Inputs[port];

    public float GetInputWeight(int port) => Weights[port];

    /// <summary>
    /// The weight is clamped between 0 and 1. It belongs to the port, and stays when the input changes.
    /// </summary>
    public void SetInputWeight(int port, float weight) => Weights[port] = Sanitize.Weight(weight);

    /// <summary>
    /// Connects a node, replacing what the port had. A node feeds one port, so it leaves its previous one.
    /// </summary>
    public void Connect(int port, GraphNode input)
    {
        if (!IsValid || !input.IsValid || input.Graph != Graph)
            throw new ArgumentException("Only valid nodes of the same graph can be connected.");
        for (GraphNode? above = this; above is not null; above = above.Parent)
            if (above == input)
                throw new ArgumentException("A node cannot be its own input.");
        Disconnect(port);
        input.Parent?.Disconnect(input);
        input.Parent = this;
        Inputs[port] = input;
    }

    public void Disconnect(int port)
    {
        Inputs[port]?.Parent = null;
        Inputs[port] = null;
    }

    internal void Disconnect(GraphNode input) => Disconnect(Array.IndexOf(Inputs, input));

    internal override void AddTo(Pose pose, float weight)
    {
        float total = 0f;
        for (int port = 0; port < Inputs.Length; port++)
            total += Inputs[port] is null ? 0f : Weights[port];
        for (int port = 0; port < Inputs.Length; port++)
            if (Weights[port] > 0f)
                Inputs[port]?.AddTo(pose, weight * Weights[port] / MathF.Max(1f, total));
    }

    private protected override void Step(double delta, List<StateMachine> running)
    {
        foreach (GraphNode? input in Inputs)
            input?.Advance(delta, running);
    }

    private protected override void WhenDestroyed()
    {
        for (int port = 0; port < Inputs.Length; port++)
            Disconnect(port);
    }
}
