// Shaking the camera.
public partial class ActionProcess
{
    /// <summary>The component whose shake holds the gate shut. If it is destroyed, the gate is open again.</summary>
    [PerHost]
    private static CameraShake? shaking;

    /// <summary>The gate that all players share: false while a shake that was started here is running.</summary>
    public static bool IsRunShake => shaking == null || !shaking.IsShaking;

    /// <summary>
    /// Does nothing, and never calls <paramref name="act"/>, if the count is 0, a shake is running, or the camera has
    /// no shake component.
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
    )
    {
        CameraShake? shake = count == 0 ? null : TakeShake(camera, dt, new(xRange, yRange, zRange));
        if (shake == null)
            return;
        shake.NumberOfShakes = count;
        shake.Shake(OpenGateThen(act));
    }

    /// <summary>Like <see cref="CameraShake"/>, for some seconds in place of a count.</summary>
    public static void CameraShakeByTime(
        float dt,
        float decay,
        float shakeTime,
        float startFadeTime,
        float xRange,
        float yRange,
        float zRange = 0f,
        Action? act = null,
        Camera? camera = null
    )
    {
        CameraShake? shake = shakeTime <= 0f ? null : TakeShake(camera, dt, new(xRange, yRange, zRange));
        if (shake == null)
            return;
        shake.Decay = decay;
        shake.ShakeTime = shakeTime;
        shake.StartFadeTime = startFadeTime;
        shake.ShakeByTime(OpenGateThen(act));
    }

    /// <summary>Opens the gate, and cancels the camera's shake without calling its callback.</summary>
    public static void CancelCameraShake(Camera? camera)
    {
        shaking = null;
        CameraShake? shake = camera == null ? null : camera.GetComponent<CameraShake>();
        if (shake != null)
            shake.CancelShake();
    }

    /// <summary>
    /// Forgets the component, so that a later shake of a cut-scene on it does not shut the gate again.
    /// </summary>
    private static Action OpenGateThen(Action? act) =>
        () =>
        {
            shaking = null;
            act?.Invoke();
        };

    /// <summary>
    /// Shuts the gate and sets the camera's shake up. Returns null if the gate is shut or there is no such component.
    /// </summary>
    private static CameraShake? TakeShake(Camera? camera, float speed, Vector3 amount)
    {
        if (camera == null)
            camera = Camera.Main;
        CameraShake? shake = IsRunShake && camera != null ? camera.GetComponent<CameraShake>() : null;
        if (shake == null)
            return null;
        shake.ShakeAmount = amount;
        shake.RotationAmount = Vector3.Zero;
        shake.Speed = speed;
        return shaking = shake;
    }
}
