using VQ.UI;

namespace VQ.Manager;

// The legacy path, which plays plain audio clips on audio sources instead of events from banks.
public partial class VQ_SoundManager
{
    private const string MusicObject = "Music";

    /// <summary>Clips at this volume or below are not played.</summary>
    private const float Inaudible = 0.01f;

    private readonly Dictionary<int, object?> sceneSoundList = [];
    private float BGMSourceVol = 1f;
    private AudioSource? BGMSource;

    private IEnumerable<AudioSource> SceneSources =>
        sceneSoundList.Values.OfType<VQ_AttachAudio>().Select(one => one.sAudioSource!).Where(source => source != null);

    /// <summary>Always returns null.</summary>
    public AudioSource? PlaySound(string clipName, bool simpleTube = false) =>
        PlaySound(VQ_ResourceManager.LoadAsset<AudioClip>(clipName), SFXVolume, 1f, simpleTube);

    /// <summary>Always returns null.</summary>
    /// <param name="simpleTube">
    /// Replaces the previous clip that was played this way, instead of playing over it.
    /// </param>
    public AudioSource? PlaySound(AudioClip? clip, float volume, float pitch, bool simpleTube)
    {
        if (clip == null || !(volume > Inaudible))
            return null;
        AudioSource source = SourceOf(Owner);
        if (simpleTube)
        {
            source.Clip = clip;
            source.Volume = volume;
            source.Play();
        }
        else
        {
            source.Pitch = pitch;
            // The source still has the volume of the last clip that replaced another.
            source.PlayOneShot(clip, source.Volume > 0f ? volume / source.Volume : volume);
        }
        return null;
    }

    public AudioSource? PlayMusic(string clipName, bool loop = true) => PlayMusicNew(clipName, 1f, loop);

    public AudioSource? PlayMusicNew(string clipName, float volume, bool loop = true) =>
        PlayMusic(VQ_ResourceManager.LoadAsset<AudioClip>(clipName), volume, 1f, loop);

    /// <summary>Plays the clip on the child object "Music". A missing clip stops the music.</summary>
    /// <param name="volume">Relative to <see cref="BGMVolume"/>.</param>
    public AudioSource? PlayMusic(AudioClip? clip, float volume = 1f, float pitch = 1f, bool loop = true)
    {
        if (!(volume > Inaudible))
            return null;
        AudioSource source = MusicSource();
        source.Clip = clip;
        if (clip == null)
        {
            source.Stop();
            return source;
        }
        source.Loop = loop;
        source.Volume = BGMVolume * volume;
        source.Pitch = pitch;
        source.Play();
        BGMSource = source;
        BGMSourceVol = volume;
        return source;
    }

    public void CloseMusic()
    {
        SceneNode? music = Node.Find(MusicObject);
        if (music == null)
            return;
        music.Name = "Closed " + MusicObject; // it lives until the frame ends, and must not be reused meanwhile
        Destroy(music.Owner);
    }

    /// <summary>Applies the current music volume to the clip that is playing.</summary>
    public void ResetPlayMusic()
    {
        if (BGMSource != null)
            BGMSource.Volume = BGMVolume * BGMSourceVol;
    }

    /// <summary>
    /// Registers a self-starting audio component. The first one registered for a source is kept until it is destroyed.
    /// </summary>
    public void PlaySceneSoundList(object source, object? obj)
    {
        int key = source.GetHashCode();
        if (sceneSoundList.GetValueOrDefault(key) is StageObject old && old == null)
            sceneSoundList.Remove(key);
        sceneSoundList.TryAdd(key, obj);
    }

    public void RemoveSceneSoundList() => sceneSoundList.Clear();

    public void StopSceneSoundList()
    {
        foreach (AudioSource source in SceneSources)
            source.Stop();
    }

    public void ResetSceneSoundList()
    {
        foreach (AudioSource source in SceneSources.Where(source => !source.IsPlaying))
            source.Play();
    }

    private AudioSource MusicSource()
    {
        SceneNode? music = Node.Find(MusicObject);
        if (music == null)
        {
            music = new SceneObject(MusicObject).Node;
            music.SetParent(Node, false);
        }
        return SourceOf(music.Owner);
    }

    private static AudioSource SourceOf(SceneObject owner) => Lua.VQ_LuaShortcut.TryGetComponent<AudioSource>(owner);
}
