namespace Stage;

/// <summary>Which other states an <see cref="AnimationPlayer"/> stops when it starts one.</summary>
public enum AnimationPlay
{
    StopSameLayer,
    StopAll,
}
