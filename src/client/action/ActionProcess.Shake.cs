/// <summary>The player of combat actions. This file shakes the camera.</summary>
public partial class ActionProcess : ScriptComponent
{
    /// <summary>False while a shake that was started here is running. All players share it.</summary>
    [PerHost]
    public static bool IsRunShake { get; set; } = true;

    /// <summary>
    /// Does nothing, and never calls <paramref name="act"/>, if the count is 0, a shake is running, or the camera has no
    /// shake component.
    /// </summary>
    /// <param name="dt">The speed of the shake.</param>
    /// <param name="camera">Null is the main camera.</param>
    public static void CameraShake(
        float dt,
        int count,
        float xRange,
        float yRange,
        float zRange = 0f,
        Action? act = null,
        Camera? camera = null
    ) { }
}
