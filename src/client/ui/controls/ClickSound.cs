using VQ.IO;
using VQ.Manager;

namespace VQ.UI;

/// <summary>The sound of a touched control.</summary>
internal static class ClickSound
{
    /// <summary>What buttons and switches play without a sound of their own.</summary>
    public static string? Standard => VQ_Config.GetInstance().GetValue("Quaver@VQ_UIButton_Sound");

    public static void OfButton(string? own) => Play(string.IsNullOrEmpty(own) ? Standard : own);

    public static void OfCell(string? own) =>
        Play(string.IsNullOrEmpty(own) ? VQ_Config.GetInstance().GetValue("Quaver@VQ_UIListView_Sound") : own);

    /// <summary>Starts the sound from its beginning; one that still plays fades out.</summary>
    private static void Play(string? name)
    {
        VQ_SoundManager sounds = VQ_SoundManager.GetInstance();
        sounds.StopVoice(name, false);
        sounds.PlayVoice(name);
    }
}
