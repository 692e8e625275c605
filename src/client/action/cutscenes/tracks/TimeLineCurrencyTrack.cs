using Stage.Timelines;

namespace TimeLine;

/// <summary>Hands lists of values to the scripts, which decide what they mean.</summary>
public class TimeLineCurrencyTrack : TimelineTrack
{
    public override Type ClipClass => typeof(TimeLineCurrencyAsset);
}
