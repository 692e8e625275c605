namespace Stage.Animation;

/// <summary>A node of a <see cref="ClipGraph"/>. Its time runs whatever its weight is.</summary>
public abstract class GraphNode
{
    private protected GraphNode(ClipGraph graph) => Graph = graph;

    public ClipGraph Graph { get; }
    public bool IsValid { get; private set; } = true;
    public bool IsPaused { get; private set; }

    /// <summary>Scales the time of this node and of its inputs.</summary>
    public float Speed
    {
        get;
        set => field = Sanitize.Finite(value, field);
    } = 1f;

    internal MixerNode? Parent { get; set; }

    /// <summary>Stops the time of this node and its inputs. They keep contributing their pose.</summary>
    public void Pause() => IsPaused = true;

    public void Play() => IsPaused = false;

    /// <summary>Disconnects and invalidates the node. Its inputs stay valid.</summary>
    public void Destroy()
    {
        if (!IsValid)
            return;
        IsValid = false;
        Parent?.Disconnect(this);
        Graph.Remove(this);
        WhenDestroyed();
    }

    /// <param name="running">Collects the state machines, whose hooks are called after the update.</param>
    internal void Advance(double delta, List<StateMachine> running) => Step(IsPaused ? 0 : delta * Speed, running);

    internal abstract void AddTo(Pose pose, float weight);

    internal void Overlay(Pose pose, float weight, BodyMask? mask)
    {
        if (weight == 0f)
            return;
        using Pose own = Pose.Rent(pose.Rig);
        AddTo(own, 1f);
        pose.Overlay(own, weight, mask);
    }

    private protected abstract void Step(double delta, List<StateMachine> running);

    private protected virtual void WhenDestroyed() { }
}
