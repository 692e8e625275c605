using Stage.Graphics;
using Stage.Scenes;
using VQ.Manager;

namespace PostProcessingX;

/// <summary>
/// Switches screen effects on and off for a camera. The camera needs a volume on or below its object, with a profile
/// that holds the effect; otherwise nothing shows.
/// </summary>
public sealed partial class PostProcessingXController
{
    /// <summary>By the camera's instance id.</summary>
    [PerHost]
    private static readonly Dictionary<int, PostProcessingXBeh> postEffectManager = [];

    [PerHost]
    private static PostProcessingXController? instance;

    private PostProcessingXController() => SceneManager.SceneLoaded += OnSceneLoaded;

    public static PostProcessingXController Instance => instance ??= new();

    /// <summary>Returns false only for a null camera.</summary>
    /// <param name="values">The effect's settings, by position, as its holder's SetParams describes them.</param>
    /// <exception cref="InvalidCastException">A value has another type than its position takes.</exception>
    public bool Enable(Camera? camera, EImageEffectType type, params object?[]? values)
    {
        if (camera == null)
            return false;
        PostProcessingXBeh? effects = Known(camera);
        if (effects == null)
            postEffectManager[camera.InstanceId] = effects = (PostProcessingXBeh)
                camera.Owner.GetOrAddComponent(typeof(PostProcessingXBeh));
        effects.Enabled = true;
        effects.Find(type)?.Enable(values);
        return true;
    }

    /// <summary>Returns false if the camera is null or unknown, or its effect component is disabled.</summary>
    public bool Disable(Camera? camera, EImageEffectType type)
    {
        PostProcessingXBeh? effects = camera == null ? null : Known(camera);
        if (effects == null || !effects.Enabled)
            return false;
        effects.Find(type)?.Disable();
        return true;
    }

    /// <summary>Replaces the profile of the camera's volume. An unknown name leaves the volume without one.</summary>
    public void SetCameraFilter(Camera camera, string cameraFilterName)
    {
        Volume? volume = camera.GetComponentInChildren<Volume>();
        if (volume == null)
            throw new NullReferenceException($"The camera \"{camera.Name}\" has no volume.");
        volume.Profile = VQ_ResourceManager.LoadPlainAssetData<VolumeProfile>(cameraFilterName);
    }

    private static PostProcessingXBeh? Known(Camera camera) => postEffectManager.GetValueOrDefault(camera.InstanceId);

    private static void OnSceneLoaded(Scene scene, SceneLoadMode mode)
    {
        if (mode == SceneLoadMode.Single)
            postEffectManager.Clear();
    }
}
