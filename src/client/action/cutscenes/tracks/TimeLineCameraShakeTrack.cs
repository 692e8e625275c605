using Stage.Timelines;

namespace TimeLine;

/// <summary>Drives the camera shake on the director's object or below it.</summary>
public class TimeLineCameraShakeTrack : TimelineTrack
{
    public override Type ClipClass => typeof(TimeLineCameraShakeAsset);
}
