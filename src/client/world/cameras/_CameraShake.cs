/// <summary>The name under which scenes may use <see cref="CameraShake"/>.</summary>
public class _CameraShake : CameraShake;
