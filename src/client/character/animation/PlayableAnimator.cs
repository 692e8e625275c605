using Stage.Animation;

/// <summary>
/// Plays a character's animations by name or hash, whether they are states of its state machine or loose clips that are
/// loaded on first use. Unknown names are ignored.
/// </summary>
public class PlayableAnimator : PlayableAnimationBehaviour
{
    public List<PlayableClipData?> clipDatas = [];

    private Dictionary<int, PlayableClipData> clipDic = [];

    /// <summary>A clip that does not loop returns to the state machine at its end.</summary>
    public void Play(int id) => PlayClip(id, 0f, true);

    public void Play(string name) => Play(Animator.StringToHash(name));

    /// <summary>A clip returns to the state machine after some seconds; never if they are negative.</summary>
    public void PlayByTime(int id, float exitTime) => PlayClip(id, exitTime, false);

    public void PlayByTime(string name, float exitTime) => PlayByTime(Animator.StringToHash(name), exitTime);

    /// <summary>
    /// Like <see cref="PlayByTime(int, float)"/>, but a clip that does not loop takes its own length.
    /// </summary>
    public void PlayByTimeAuto(int id, float exitTime) => PlayClip(id, exitTime, exitTime >= 0f);

    public void PlayByTimeAuto(string name, float exitTime) => PlayByTimeAuto(Animator.StringToHash(name), exitTime);

    public void StopClip() => PlayAnimator();

    public void Pause() => SetPaused(true);

    /// <summary>Ends a pause. The playables keep their speed, but fades and the exit go on at speed 1.</summary>
    public void Restart() => SetPaused(false);

    public void SetSpeed(float speed)
    {
        if (Machine is null || !float.IsFinite(speed))
            return;
        m_timeScale = speed;
        foreach (GraphNode playable in Playables)
            playable.Speed = speed;
    }

    protected override void OnInit(ClipGraph graph)
    {
        SuspendCulling();
        base.OnInit(graph);
        if (m_animator != null)
            clipDic = PlayableClipData.ByHash(clipDatas);
    }

    protected override void OnClipDestroy(AnimationClip? clip) => ClipPorts.Unload(clip);

    protected override void WhenEnabled() => StartRoutine(RestoreCulling());

    private void PlayClip(int id, float exitTime, bool reset)
    {
        if (!HasGraph)
            return;
        if (clipDic.TryGetValue(id, out PlayableClipData? entry))
        {
            SetExitTime(exitTime);
            PlayClipByTime(entry.fullName, reset, entry.crossTime);
        }
        else if (TryPlayState(id, minLayersForHits: 2))
            PlayAnimator();
    }
}
