using Stage.Timelines;
using VQ.Manager;

namespace TimeLine;

/// <summary>The base of the client's clip behaviours, which act once each time their clip becomes active.</summary>
public abstract class TimeLineBehaviour : ClipBehaviour
{
    private protected bool _IsPlaying;

    private protected static VQ_TimeLineManager Scripts => VQ_TimeLineManager.GetInstance();

    protected sealed override void EachFrame(double time)
    {
        if (_IsPlaying)
            return;
        _IsPlaying = true;
        Begin();
    }

    /// <summary>Called in the first frame in which the clip is active.</summary>
    private protected abstract void Begin();

    /// <summary>Lets the behaviour begin again. Returns whether it had begun.</summary>
    private protected bool Rearm()
    {
        bool wasPlaying = _IsPlaying;
        _IsPlaying = false;
        return wasPlaying;
    }
}
