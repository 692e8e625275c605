namespace Stage;

/// <summary>A named value that the transitions of a state machine test.</summary>
[Serializable]
public sealed class AnimatorParameter
{
    [Authored]
    public string Name
    {
        get;
        private set => (field, NameHash) = (value, Animator.StringToHash(value));
    } = "";
    public int NameHash { get; private set; }

    [Authored]
    public AnimatorParameterType Type { get; private set; }

    /// <summary>The initial value; 1 or 0 for a bool.</summary>
    [Authored]
    public double Default { get; private set; }
}
