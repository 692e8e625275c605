namespace Stage.Content;

/// <summary>The packaged content of a program: scenes, and resources by path name.</summary>
public sealed class ContentStore(string folder) : IDisposable
{
    public string Folder => folder;

    /// <summary>The scene's roots, detached; none when the content has no scene of that name.</summary>
    public PendingLoad<SceneObject[]>? OpenScene(string name) => throw new NotImplementedException();

    /// <summary>None when there is nothing of that path and type. Names are case-sensitive and may hold "/".</summary>
    public StageObject? Load(string path, Type type) => throw new NotImplementedException();
    public PendingLoad<StageObject?> LoadAsync(string path, Type type) => throw new NotImplementedException();
    public StageObject[] LoadAll(string path, Type type) => throw new NotImplementedException();

    public void Dispose() { }
}

/// <summary>Copies objects with everything that content describes of them.</summary>
public static class Cloner
{
    /// <summary>References inside the original lead into the copy. Hooks run when the copy is complete and in place.</summary>
    public static T Clone<T>(T original, SceneNode? parent, bool keepWorld, Vector3? position, Quaternion? rotation) where T : StageObject =>
        throw new NotImplementedException();
}
