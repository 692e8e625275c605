using StageAudio;

namespace VQ.Manager;

// The player's switches and volumes for music (BGM) and effects (SFX).
public partial class VQ_SoundManager
{
    public delegate void OnSFXVolumeChange(float newVolume);
    public delegate void OnBGMVolumeChange(float newVolume);

    [PerHost]
    private static bool b_globalToggle = true;

    // These cache the stored settings. A negative value has not been read yet.
    private int _BGMToggle = -1;
    private float _BGMVolume = -1f;
    private int _SFXToggle = -1;
    private float _SFXVolume = -1f;

    private float m_PlayerSetBGMVolumn = -1f;
    private float m_PLayerSetSFXVolumn = -1f;
    private OnSFXVolumeChange? m_SFXVolumeChange;
    private OnBGMVolumeChange? m_BGMVolumeChange;

    /// <summary>Unlike the other three settings, this one is read from the stored settings but never written.</summary>
    [NotAuthored]
    public bool BGMToggle
    {
        get => ReadToggle(ref _BGMToggle, nameof(BGMToggle));
        set
        {
            if (value == BGMToggle)
                return;
            _BGMToggle = value ? 1 : 0;
            if (value)
                PlayBGM();
            else
            {
                StopBGM(false);
                BGMInstance.SetVolume(0f); // other music goes on silently if there is none to return to
            }
            m_BGMVolumeChange?.Invoke(VolumeOf(SoundType.BGM));
        }
    }

    [NotAuthored]
    public bool SFXToggle
    {
        get => ReadToggle(ref _SFXToggle, nameof(SFXToggle));
        set
        {
            if (value == SFXToggle)
                return;
            _SFXToggle = value ? 1 : 0;
            StoredSettings.SetInt(nameof(SFXToggle), _SFXToggle);
            if (value)
                VQ_StaticSoundManager.GetInstance().PlayAllSound();
            else
                VQ_StaticSoundManager.GetInstance().StopAllSound();
            ApplyEffectsVolume();
        }
    }

    /// <summary>From 0 to 1.</summary>
    [NotAuthored]
    public float BGMVolume
    {
        get => ReadVolume(ref _BGMVolume, nameof(BGMVolume));
        set
        {
            if (!WriteVolume(ref _BGMVolume, nameof(BGMVolume), value) || !BGMToggle)
                return;
            BGMInstance.SetVolume(_BGMVolume);
            m_BGMVolumeChange?.Invoke(_BGMVolume);
        }
    }

    /// <summary>From 0 to 1.</summary>
    [NotAuthored]
    public float SFXVolume
    {
        get => ReadVolume(ref _SFXVolume, nameof(SFXVolume));
        set
        {
            if (WriteVolume(ref _SFXVolume, nameof(SFXVolume), value) && SFXToggle)
                ApplyEffectsVolume();
        }
    }

    /// <summary>While this is off, no 2D, attached or one-shot event starts. Music and footsteps still do.</summary>
    public static void SetGlobalToggle(bool on) => b_globalToggle = on;

    public bool CheckCanPlay() => SFXToggle && SFXVolume > 0f;

    public void CheckToMute() { }

    // These two values are only kept for the scripts; they do not affect playback.
    public float GetPlayerSetBGMVolumn() => m_PlayerSetBGMVolumn;

    public void SetPlayerSetBGMVolumn(float volume) => m_PlayerSetBGMVolumn = volume;

    public float GetPlayerSetSFXVolumn() => m_PLayerSetSFXVolumn;

    public void SetPlayerSetSFXVolumn(float volume) => m_PLayerSetSFXVolumn = volume;

    public void SetSFXVolumeChangeCallBack(OnSFXVolumeChange? callback) => m_SFXVolumeChange += callback;

    public void RemoveSFXVolumeChangeCallBack(OnSFXVolumeChange? callback) => m_SFXVolumeChange -= callback;

    public void SetBGMVolumeChangeCallBack(OnBGMVolumeChange? callback) => m_BGMVolumeChange += callback;

    public void RemoveBGMVolumeChangeCallBack(OnBGMVolumeChange? callback) => m_BGMVolumeChange -= callback;

    /// <summary>Returns the volume of this kind of sound, or 0 while it is switched off.</summary>
    internal float VolumeOf(SoundType kind) =>
        kind switch
        {
            SoundType.BGM when BGMToggle => BGMVolume,
            SoundType.SFX when SFXToggle => SFXVolume,
            _ => 0f,
        };

    private void ApplyEffectsVolume()
    {
        m_SFXVolumeChange?.Invoke(VolumeOf(SoundType.SFX));
        SearchAllSound((_, instance) => instance.SetVolume(VolumeOf(SoundType.SFX)));
    }

    private void ReadSettings() => _ = (BGMToggle, BGMVolume, SFXToggle, SFXVolume);

    private static bool ReadToggle(ref int cache, string key)
    {
        if (cache == -1)
            cache = StoredSettings.GetInt(key, 1);
        return cache == 1;
    }

    private static float ReadVolume(ref float cache, string key)
    {
        if (cache < 0f)
            cache = ClampVolume(StoredSettings.GetFloat(key, 1f));
        return cache;
    }

    /// <summary>Returns false if the value equals the cached one.</summary>
    private static bool WriteVolume(ref float cache, string key, float value)
    {
        if (value == cache)
            return false;
        cache = ClampVolume(value);
        StoredSettings.SetFloat(key, cache);
        return true;
    }

    /// <summary>NaN becomes 0.</summary>
    private static float ClampVolume(float volume) => volume > 0f ? MathF.Min(volume, 1f) : 0f;
}
