namespace VQ.Manager;

/// <summary>The state shared by all downloads.</summary>
public enum DownloadStateE : byte
{
    None,
    Downloading,
    Stop,
    Pause,
}
