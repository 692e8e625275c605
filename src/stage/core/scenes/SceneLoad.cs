using Stage.Content;

namespace Stage.Scenes;

public enum SceneLoadMode
{
    Single,
    Additive,
}

/// <summary>
/// A scene on its way. It ends in every case; a scene that cannot be read ends with an error in the log.
/// </summary>
public sealed class SceneLoad : AsyncOperation
{
    private readonly PendingLoad<SceneObject[]>? content;
    private readonly bool isUrgent;

    internal SceneLoad(string name, SceneLoadMode mode, PendingLoad<SceneObject[]>? content, bool isUrgent)
    {
        Name = name;
        Mode = mode;
        this.content = content;
        this.isUrgent = isUrgent;
    }

    public string Name { get; }
    public SceneLoadMode Mode { get; }
    public override float Progress =>
        IsDone ? 1f
        : content?.IsDone == true ? 0.9f
        : 0.1f;

    /// <summary>Taking the roots now is wanted, or costs no wait.</summary>
    internal bool IsReady => isUrgent || content is null || content.IsDone;

    internal SceneObject[]? TakeRoots()
    {
        try
        {
            return content?.Result ?? throw new FileNotFoundException($"There is no scene \"{Name}\".");
        }
        catch (Exception error)
        {
            DebugLog.Exception(error);
            return null;
        }
    }
}
