using VQ.IO;
using VQ.Manager;

namespace VQ.UI;

/// <summary>Plays the click sounds of controls.</summary>
internal static class ClickSound
{
    /// <summary>The default sound for buttons and switches.</summary>
    public static string? Standard => VQ_Config.GetInstance().GetValue("Quaver@VQ_UIButton_Sound");

    public static void PlayForButton(string? own) => Play(string.IsNullOrEmpty(own) ? Standard : own);

    public static void PlayForCell(string? own) =>
        Play(string.IsNullOrEmpty(own) ? VQ_Config.GetInstance().GetValue("Quaver@VQ_UIListView_Sound") : own);

    /// <summary>Restarts the sound. An instance that is still playing fades out.</summary>
    private static void Play(string? name)
    {
        VQ_SoundManager sounds = VQ_SoundManager.GetInstance();
        sounds.StopVoice(name, false);
        sounds.PlayVoice(name);
    }
}
