namespace Stage.Timelines;

/// <summary>
/// Tracks of clips that a <see cref="Director"/> plays. Playing never changes the asset, so directors can share it.
/// </summary>
public sealed class Timeline : DataAsset
{
    public List<TimelineTrack> Tracks { get; set; } = [];

    /// <summary>The end of the last clip, in seconds.</summary>
    public double Duration => Tracks.SelectMany(track => track.Clips).Select(clip => clip.End).Append(0).Max();
}
