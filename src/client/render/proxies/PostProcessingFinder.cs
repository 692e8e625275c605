using Stage.Graphics;

/// <summary>Finds screen effects in one volume, which is looked up once.</summary>
public static partial class PostProcessingFinder
{
    [PerHost]
    public static Volume? PostProcessVolume { get; private set; }

    /// <summary>Logs an error and returns null if the volume, its profile or the effect is missing.</summary>
    /// <param name="root">Where to look for the volume. Null searches all loaded scenes.</param>
    public static T? FindPostProcessing<T>(SceneObject? root = null)
        where T : VolumeComponent
    {
        if (PostProcessVolume == null)
            PostProcessVolume = root != null ? root.GetComponentInChildren<Volume>() : StageObject.FindOne<Volume>();
        Volume? volume = PostProcessVolume;
        T? effect = volume.FindEffect<T>();
        if (effect == null)
            DebugLog.Error(
                volume == null ? "Not Find PostProcessVolume !!!"
                : volume.Profile == null ? $"{volume.Name}.profile ==null !!!"
                : $"{volume.Name}:No {typeof(T).Name} Effect !!!"
            );
        return effect;
    }
}
