using Stage.Content;

namespace Stage.Scenes;

public enum SceneLoadMode
{
    Single,
    Additive,
}

/// <summary>An asynchronous scene load. It always completes; if the scene cannot be read, an error is logged.</summary>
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
        // The error comes in a later frame, when the script that asked is no longer known.
        if (content is null)
            DebugLog.Hint($"The scene \"{name}\" does not exist, or its archive has not been opened.");
    }

    public string Name { get; }
    public SceneLoadMode Mode { get; }
    public override float Progress =>
        IsDone ? 1f
        : content?.IsDone == true ? 0.9f
        : 0.1f;

    /// <summary>True if the load is synchronous, or if its content can be taken without blocking.</summary>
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
