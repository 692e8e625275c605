using Stage.Timelines;

namespace TimeLine;

/// <summary>The scripts' handle on a cut-scene. It stands on the director's object or below it.</summary>
public class TimeLineControl : ScriptComponent
{
    public Director? PDirector;

    /// <summary>
    /// Called once with <see cref="timeLineID"/> when the cut-scene ends or is stopped, and cleared before that.
    /// </summary>
    public Action<int>? OnPlayEndAction;
    public Action<int>? OnPauseAction;
    public int timeLineID = -1;

    /// <summary>The director's time has been above 0 since the last end.</summary>
    private bool _StartFlag;

    /// <summary>True from an end until the next start.</summary>
    [NotAuthored]
    public bool IsEnd { get; set; }

    private Director Director =>
        PDirector != null ? PDirector : throw new InvalidOperationException($"{Name} has no PDirector.");

    public void Play() => Director.Play();

    public void Stop() => Director.Stop();

    public void Pause()
    {
        Director.Pause();
        OnPauseAction?.Invoke(timeLineID);
    }

    public bool IsPlaying() => Is(DirectorState.Playing);

    public bool IsDelayed() => Is(DirectorState.Delayed);

    public bool IsPaused() => Is(DirectorState.Paused);

    /// <summary>The id of the control on a director's object or below it, or -1 if there is none.</summary>
    internal static int IdOf(Director director)
    {
        TimeLineControl? control = director == null ? null : director.GetComponentInChildren<TimeLineControl>();
        return control == null ? -1 : control.timeLineID;
    }

    /// <summary>The end is the first frame in which the director's time is back at 0.</summary>
    protected override void EachLateFrame()
    {
        if (PDirector == null || PDirector.Time > 0 == _StartFlag)
            return;
        _StartFlag = !_StartFlag;
        IsEnd = !_StartFlag;
        if (!IsEnd)
            return;
        Action<int>? ended = OnPlayEndAction;
        OnPlayEndAction = null;
        ended?.Invoke(timeLineID);
    }

    private bool Is(DirectorState state) => PDirector != null && PDirector.State == state;
}
