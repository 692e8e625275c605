namespace Stage.Animation;

/// <summary>One layer of an <see cref="AnimatorController"/>. It starts in its first state.</summary>
[Serializable]
internal sealed class LayerDefinition
{
    public string Name = "Base";
    public float Weight = 1f;
    public BodyMask? Mask = null;

    /// <summary>
    /// Whether the hooks of its states get <see cref="StateHook.WhenStateIk(Animator, AnimatorStateInfo, int)"/>.
    /// </summary>
    public bool IkPass = false;
    public StateDefinition[] States = [];
    public TransitionDefinition[] Transitions = [];

    /// <summary>Hooks for the layer as a whole. They are also called for each of its states.</summary>
    public StateHook[] Behaviours = [];
}

[Serializable]
internal sealed class StateDefinition
{
    public string Name = "";
    public string Tag = "";

    /// <summary>A state without a clip lasts a second and lets the layers below show.</summary>
    public AnimationClip? Clip = null;
    public float Speed = 1f;
    public StateHook[] Behaviours = [];
}

/// <summary>The packer has turned the names of states and parameters into indices.</summary>
[Serializable]
internal sealed class TransitionDefinition
{
    public const int AnyState = -1;

    public string Name = "";
    public int From = AnyState;
    public int To = 0;
    public Condition[] When = [];

    /// <summary>The duration of the cross-fade in seconds.</summary>
    public float Fade = 0.1f;

    /// <summary>
    /// The normalized time that the source state must reach. Below 1, a loop offers it once in each round.
    /// </summary>
    public float? ExitTime = null;
}

internal enum Comparison
{
    Equal,
    NotEqual,
    Less,
    LessOrEqual,
    Greater,
    GreaterOrEqual,
}

internal struct Condition(int parameter, Comparison comparison, double value)
{
    public int Parameter = parameter;
    public Comparison Comparison = comparison;
    public double Value = value;

    public readonly bool Holds(double actual) =>
        Comparison switch
        {
            Comparison.Equal => actual == Value,
            Comparison.NotEqual => actual != Value,
            Comparison.Less => actual < Value,
            Comparison.LessOrEqual => actual <= Value,
            Comparison.Greater => actual > Value,
            _ => actual >= Value,
        };
}
