using StageAudio;
using VQ.Manager;

/// <summary>
/// An ambient sound of a scene. <see cref="VQ_StaticSoundManager"/> plays it while the hero is within
/// <see cref="SoundEventEmitter.OverrideMaxDistance"/>. It loads its event's bank and follows the effects volume.
/// </summary>
public class VQ_StaticEventEmitter : SoundEventEmitter
{
    protected override void WhenCreated()
    {
        if (EmitterType == EventEmitterType.Scene)
            VQ_StaticSoundManager.GetInstance().RegisterStaticSoundController(Owner);
        VQ_SoundManager.GetInstance().SetSFXVolumeChangeCallBack(OnSFXVolumeChange);
    }

    protected override void Lookup()
    {
        VQ_SoundManager.GetInstance().CheckSoundName(Event);
        base.Lookup();
    }

    public override void OnSFXVolumeChange(float newVolume) => SetVolumn(newVolume);

    public void SetParameter(string parameterName, float parameterValue) =>
        base.SetParameter(parameterName, parameterValue, false);
}
