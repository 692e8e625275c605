namespace VQ.UI;

/// <summary>A component that plays a video, as far as the update window asks it.</summary>
public interface IVideoFile
{
    bool FileExists { get; }
}
