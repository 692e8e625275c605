namespace VQ.UI;

/// <summary>A sound that begins when its object appears.</summary>
public class VQ_AttachAudio : VQ_ComponentBase
{
    public AudioSource? sAudioSource;

    protected override void WhenCreated()
    {
        if (sAudioSource == null)
            return;
        DebugLog.Info(
            "Begin to play attach audio source's name =" + (sAudioSource.Clip == null ? "" : sAudioSource.Clip.Name)
        );
        sAudioSource.Play();
    }
}
