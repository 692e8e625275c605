namespace VQ.Manager;

/// <summary>Plays sounds and music by name.</summary>
public class VQ_SoundManager : VQ_SingletonSceneObject<VQ_SoundManager>
{
    private string eventPrefix = "";

    /// <summary>What stands before every event's path. The first text that is not empty stays.</summary>
    public string? EventPrefix
    {
        get => eventPrefix;
        set
        {
            if (eventPrefix.Length == 0)
                eventPrefix = value ?? "";
        }
    }

    /// <summary>0 to 1, as the player chose it.</summary>
    public float BGMVolume
    {
        get => StoredSettings.GetFloat(nameof(BGMVolume), 1f);
        set => StoredSettings.SetFloat(nameof(BGMVolume), Maths.Clamp01(value));
    }
    public float SFXVolume
    {
        get => StoredSettings.GetFloat(nameof(SFXVolume), 1f);
        set => StoredSettings.SetFloat(nameof(SFXVolume), Maths.Clamp01(value));
    }

    /// <summary>Loads the sound table. Safe to call again.</summary>
    public void OnInit() { }

    /// <summary>Plays a named sound; one that plays already goes on.</summary>
    public void PlayVoice(string? name) { }

    /// <summary>Stops a named sound: at once, or fading out.</summary>
    public void StopVoice(string? name, bool closeNow = false) { }

    public void PlaySound(string clipName, bool simpleTube = false) { }
}
