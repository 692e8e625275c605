namespace Stage;

/// <summary>
/// Shakes cameras after the late-frame hooks have placed them, and puts them back when the frame is drawn.
/// </summary>
internal sealed class ShakeWorld
{
    private readonly List<CameraShake> shaking = [];
    private readonly List<Action> completed = [];

    public void Add(CameraShake shake)
    {
        if (!shaking.Exists(other => ReferenceEquals(other, shake)))
            shaking.Add(shake);
    }

    internal void Run()
    {
        foreach (CameraShake shake in shaking)
            shake.Apply(Time.UnscaledDelta, completed);
    }

    /// <summary>Completion callbacks run here, so that they find the camera at rest and may move it.</summary>
    internal void Restore()
    {
        for (int i = shaking.Count - 1; i >= 0; i--)
            shaking[i].Restore();
        shaking.RemoveAll(static shake => !shake.IsShaking);
        foreach (Action callback in completed)
            DebugLog.Guard(callback);
        completed.Clear();
    }
}
