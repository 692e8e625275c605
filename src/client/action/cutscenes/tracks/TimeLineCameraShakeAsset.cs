/*
 * Holds the settings of a camera shake, which the behaviour reads through its clip when it begins.
 */
using Stage.Timelines;

namespace TimeLine;

public class TimeLineCameraShakeAsset : TimelineClip
{
    public int ShakeCount = 1;
    public Vector3 ShakeAmount = Vector3.One;
    public Vector3 RotationAmount = Vector3.One;
    public float Distance = 0.1f;
    public float Speed = 50f;
    public float Decay = 0.2f;
    public float GuiShakeModifier = 1f;

    /// <summary>Found when the director starts.</summary>
    [NotAuthored]
    public CameraShake? CShake;
    /// <summary>
    /// Carries no settings of its own, so a copy of it still uses the values above.
    /// </summary>
    public TimeLineCameraShakeBehaviour TLCameraShakeBehaviour = new();

    protected override ClipBehaviour CreateBehaviour(Director director) => TLCameraShakeBehaviour.Copy();
}
