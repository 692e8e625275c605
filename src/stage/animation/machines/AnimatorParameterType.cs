namespace Stage;

public enum AnimatorParameterType
{
    Float,
    Int,
    Bool,

    /// <summary>A bool that the transition which it causes resets.</summary>
    Trigger,
}
