/*
 * Starts one of two kinds of camera shake and cancels it when the command ends. Start checks the
 * character's permission and the quality setting, then passes the ranges and the camera on. The
 * shake then runs without this process, which keeps no state of its own, so End has to go by the
 * permission and the camera alone.
 */
using QualityX;
using static SkillEditor.ActionEnum;

/// <summary>Shakes the camera, if the character's player and the settings allow it.</summary>
public sealed class ProcessShake : ProcessBase
{
    public override void Start()
    {
        // The permission is needed even in a preview, which skips only the quality setting.
        if (!actionProcess.IsShake || !InPreview && !QualitySettingX.Instance.m_SkillShakeReady)
            return;
        // Despite its name, this is the command's shake duration, converted by ToSeconds.
        float speed = ToSeconds(commandInfo.m_HitShakeCameraDurationTime);
        float x = commandInfo.m_HitShakeCameraXRange;
        float y = commandInfo.m_HitShakeCameraYRange;
        float z = commandInfo.m_HitShakeCameraZRange;
        // Decay, shake time and start fade count only for this type. Every other value falls back
        // to the shake with a count.
        if ((CameraShakeTypeE)commandInfo.m_HitShakeCameraType == CameraShakeTypeE.ShakeByTime)
            ActionProcess.CameraShakeByTime(
                speed,
                commandInfo.m_HitShakeCameraDecay,
                commandInfo.m_HitShakeCameraShakeTime,
                commandInfo.m_HitShakeCameraStartFadeTime,
                x,
                y,
                z,
                camera: actionProcess.Camera
            );
        else
            ActionProcess.CameraShake(speed, commandInfo.m_HitShakeCameraCount, x, y, z, camera: actionProcess.Camera);
    }

    /// <summary>Cancels whatever shake is running, even if this command started none.</summary>
    public override void End()
    {
        // A character without the permission must not stop a shake that belongs to another.
        if (actionProcess.IsShake && actionProcess.Camera != null)
            ActionProcess.CancelCameraShake(actionProcess.Camera);
    }

    public override void StoreProcess() => Pools.processShakePool.Recycle(this);
}
