using StageAudio;

namespace VQ.Manager;

// Background music. There is one instance at a time, apart from earlier ones that are still fading out.
public partial class VQ_SoundManager
{
    private EventInstance BGMInstance = EventInstance.Invalid;

    /// <summary>The sound name of the music to return to. It stays when the music is stopped without release.</summary>
    private string? BGMPath;

    /// <summary>Restarts the current music, or plays the remembered one.</summary>
    public void PlayBGM()
    {
        if (BGMInstance.IsValid)
            SetVolumeWithStart(BGMInstance, SoundType.BGM, true);
        else
            PlayRememberedMusic();
    }

    /// <summary>
    /// Replaces the music. Passing the remembered name does nothing, even while that music is stopped.
    /// </summary>
    public void PlayBGM(string? name, bool closeNow = false)
    {
        if (string.IsNullOrEmpty(name) || name == BGMPath)
            return;
        BGMInstance.Stop(ModeOf(closeNow));
        name = WithoutPrefix(name);
        if (GetEventPathBySoundPath(name) is not { Length: > 0 } path)
            return;
        StartMusic(path);
        if (BGMInstance.IsValid)
            BGMPath = name;
    }

    /// <param name="releaseEvent">
    /// Also forgets the music's name, and unloads its bank unless that was loaded at the start: such a bank would not load
    /// again.
    /// </param>
    public void StopBGM(bool releaseEvent = false)
    {
        if (string.IsNullOrEmpty(BGMPath))
            return;
        try
        {
            BGMInstance.Stop(StopMode.Immediate);
            if (!releaseEvent)
                return;
            string bank = GetBankNameBySoundName(BGMPath);
            if (!SoundBankManager.LoadsAtStart(bank))
                SoundBankManager.UnloadBank(bank);
            BGMPath = "";
        }
        catch (Exception error)
        {
            DebugLog.Error(error);
        }
    }

    /// <summary>Plays other music until <see cref="StopOtherBGM"/> returns to the remembered one.</summary>
    public void PlayOtherBGM(string? name)
    {
        BGMInstance.Stop(StopMode.AllowFadeout);
        StartMusic(GetEventPathBySoundPath(name));
    }

    public void StopOtherBGM()
    {
        BGMInstance.Stop(StopMode.AllowFadeout);
        PlayRememberedMusic();
    }

    public void PauseBGM() => BGMInstance.SetPaused(true);

    public void ResumeBGM() => BGMInstance.SetPaused(false);

    public void SetBGMParameter(string? parameter, float value) => SetEventParameter(BGMInstance, parameter, value);

    private void PlayRememberedMusic()
    {
        string? name = BGMPath;
        BGMPath = "";
        PlayBGM(name, false);
    }

    private void StartMusic(string path)
    {
        BGMInstance = Runtime.CreateInstance(path);
        SetVolumeWithStart(BGMInstance, SoundType.BGM, true);
    }
}
