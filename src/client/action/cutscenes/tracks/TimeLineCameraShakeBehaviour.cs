/*
 * Finds the camera shake when built, loads the clip's settings into it and starts it when the clip
 * becomes active, and cancels it on a pause. The shake is kept on the asset, not in the behaviour.
 */
namespace TimeLine;

public class TimeLineCameraShakeBehaviour : TimeLineBehaviour
{
    private TimeLineCameraShakeAsset TLCameraShakeAsset => (TimeLineCameraShakeAsset)Clip;

    protected override void WhenBuilt() =>
        TLCameraShakeAsset.CShake = Director.GetComponentInChildren<CameraShake>(true);

    private protected override void Begin()
    {
        TimeLineCameraShakeAsset asset = TLCameraShakeAsset;
        CameraShake? shake = asset.CShake;
        if (shake == null)
            return;
        shake.NumberOfShakes = asset.ShakeCount;
        shake.ShakeAmount = asset.ShakeAmount;
        shake.RotationAmount = asset.RotationAmount;
        shake.Distance = asset.Distance;
        shake.Speed = asset.Speed;
        shake.Decay = asset.Decay;
        shake.GuiShakeModifier = asset.GuiShakeModifier;
        shake.Shake();
    }

    protected override void WhenPaused()
    {
        // Rearm comes first so that it runs even without a shake; a clip that never began cancels
        // nothing.
        if (Rearm() && TLCameraShakeAsset.CShake != null)
            TLCameraShakeAsset.CShake.CancelShake();
    }
}
