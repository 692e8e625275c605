namespace Stage;

/// <summary>When a queued state of an <see cref="AnimationPlayer"/> starts.</summary>
public enum AnimationQueue
{
    CompleteOthers,
    PlayNow,
}
