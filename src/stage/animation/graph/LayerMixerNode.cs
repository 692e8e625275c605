namespace Stage.Animation;

/// <summary>Lays each input over those before it, by its weight and within its mask.</summary>
public sealed class LayerMixerNode : MixerNode
{
    private readonly BodyMask?[] masks;

    internal LayerMixerNode(ClipGraph graph, int inputCount)
        : base(graph, inputCount) => masks = new BodyMask?[inputCount];

    /// <summary>A null mask is the whole body.</summary>
    public void SetMask(int port, BodyMask? mask) => masks[port] = mask;

    internal override void AddTo(Pose pose, float weight)
    {
        using Pose stack = Pose.Rent(pose.Rig);
        for (int port = 0; port < Inputs.Length; port++)
            Inputs[port]?.Overlay(stack, Weights[port], masks[port]);
        pose.Add(stack, weight);
    }
}
