using System.Collections;
using StageAudio;
using VQ.Manager;

// The weather's sound, and lightning with its thunder.
public partial class ESystem
{
    public const string MethodNameFlash = "Flash";

    private const float FlickerSeconds = 0.05f;

    /// <summary>The most brightness that lightning adds.</summary>
    public float FlashBrightness = 1f;

    /// <summary>The sound of thunder.</summary>
    public string FlashAuidoName = "";

    private string curWeatherSoundName = "";
    private bool _flashing;
    private float _localBrightness;

    /// <summary>The weather that started the sound which plays now, or null if none plays.</summary>
    private EWeatherType? soundingWeather;

    /// <summary>The player's effects volume when the weather's was last set.</summary>
    private float effectsVolume;

    /// <summary>Sets a sound's volume as a fraction of the player's effects volume.</summary>
    public void SetSoundVolume(string? name, float volumePercentage)
    {
        VQ_SoundManager sounds = VQ_SoundManager.Instance;
        if (!string.IsNullOrEmpty(name))
            sounds.SetEventVolume(name, volumePercentage * sounds.SFXVolume);
    }

    /// <summary>Starts the current weather's sound, or stops it with its fade-out.</summary>
    public void SetAudioSource(bool open)
    {
        if (EffectsOf(EWType) is { AudioName: { Length: > 0 } name })
            curWeatherSoundName = name;
        if (!open)
            StopWeatherSound();
        else if (curWeatherSoundName.Length > 0)
        {
            soundingWeather = EWType;
            VQ_SoundManager.Instance.PlayVoice(curWeatherSoundName);
        }
    }

    /// <summary>Lightning flickers a second from now, and thunder follows it.</summary>
    public void EnableFlashing()
    {
        if (m_Interrupted || _flashing || !Owner.ActiveInHierarchy)
            return;
        _flashing = true;
        StartRoutine(MethodNameFlash);
    }

    /// <summary>
    /// While the camera is indoors, the volume of its box holds instead. A box may also be disabled while the program ends,
    /// when it must not create a new sound manager.
    /// </summary>
    internal void SetWeatherVolume(EWeatherType type, float outdoors)
    {
        if (!VQ_SoundManager.HasInstance)
            return;
        effectsVolume = VQ_SoundManager.Instance.VolumeOf(SoundType.SFX);
        WeatherInnerTrigger? box = ShelterFrom(type);
        SetSoundVolume(EffectsOf(type)?.AudioName, box == null ? outdoors : box.SoundVolume);
    }

    /// <summary>When the player changes the effects volume, every sound gets it whole, also that of a light rain.</summary>
    private void FollowEffectsVolume()
    {
        if (soundingWeather != EWType || !VQ_SoundManager.HasInstance)
            return;
        if (VQ_SoundManager.Instance.VolumeOf(SoundType.SFX) == effectsVolume)
            return;
        VQ_SoundManager.Instance.PlayVoice(curWeatherSoundName); // it does not start while effects are off
        SetWeatherVolume(EWType, EffectShare(StateOf(EWType).Intensity));
    }

    private IEnumerator Flash()
    {
        yield return new WaitForSeconds(1f);
        for (float end = Time.Now + Maths.RandomRange(0.5f, 1f); Time.Now < end; )
        {
            _localBrightness = Maths.RandomRange(0f, FlashBrightness);
            yield return new WaitForSeconds(FlickerSeconds);
        }
        if (!string.IsNullOrEmpty(FlashAuidoName) && !VQ_SoundManager.Instance.CheckEventIsPlaying(FlashAuidoName))
        {
            VQ_SoundManager.Instance.PlayVoice(FlashAuidoName);
            VQ_SoundManager.Instance.StopBySelf(FlashAuidoName);
        }
        _localBrightness = 0f;
        _flashing = false;
    }

    private void EndFlash()
    {
        StopRoutine(MethodNameFlash);
        _localBrightness = 0f;
        _flashing = false;
    }

    private void StopWeatherSound()
    {
        soundingWeather = null;
        StopSound(curWeatherSoundName);
    }

    /// <summary>This also runs while the program ends, when it must not create a new sound manager.</summary>
    private static void StopSound(string? name)
    {
        if (!string.IsNullOrEmpty(name) && VQ_SoundManager.HasInstance)
            VQ_SoundManager.Instance.StopVoice(name, false);
    }
}
