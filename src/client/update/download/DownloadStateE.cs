namespace VQ.Manager;

/// <summary>What all downloads of the program do now.</summary>
public enum DownloadStateE : byte
{
    None,
    Downloading,
    Stop,
    Pause,
}
