using VQ.Manager;

namespace AppFrame;

/// <summary>
/// Plays plain audio clips: one in a loop in the background, and effects at places of the world. The stored settings
/// "BackgroundSound" and "SoundEffect" switch either off with 0.
/// </summary>
public class SoundManager : Manager
{
    private static readonly Vector2 EffectDistance = new(1f, 500f);

    private readonly List<AudioSource> effects = [];
    private AudioSource? background;

    public AudioClip? LoadAudioClip(string name) => VQ_ResourceManager.LoadAsset<AudioClip>(name);

    public bool CanPlayBackgroundSound() => StoredSettings.GetInt("BackgroundSound", 1) != 0;

    public bool CanPlaySoundEffect() => StoredSettings.GetInt("SoundEffect", 1) != 0;

    /// <summary>Replaces the background sound, unless this clip is already playing. Null stops it.</summary>
    public void PlayBackgroundSound(AudioClip? clip)
    {
        if (background == null)
            background = Owner.AddComponent<AudioSource>();
        if (!CanPlayBackgroundSound())
            clip = null;
        if (background.IsPlaying && background.Clip == clip)
            return;
        background.Stop();
        background.Clip = clip;
        background.Loop = true;
        if (clip != null)
            background.Play();
    }

    public void Play(AudioClip? clip, Vector3 position)
    {
        if (clip == null || !CanPlaySoundEffect())
            return;
        AudioSource source = IdleSource();
        source.Node.Position = position;
        source.Distance = EffectDistance;
        source.Clip = clip;
        source.Play();
    }

    private AudioSource IdleSource()
    {
        effects.RemoveAll(source => source == null);
        AudioSource? idle = effects.Find(source => !source.IsPlaying);
        if (idle != null)
            return idle;
        SceneObject owner = new("SoundEffect");
        owner.Node.SetParent(Node, false);
        effects.Add(owner.AddComponent<AudioSource>());
        return effects[^1];
    }
}
