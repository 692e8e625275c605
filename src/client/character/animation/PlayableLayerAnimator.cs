using Stage.Animation;

/// <summary>
/// Like <see cref="PlayableAnimator"/>, for characters that attack while they run: each loose clip is played on a
/// layer, given as the number of an <see cref="EActiveLayerIndex"/>. Any request ends a pause.
/// </summary>
public class PlayableLayerAnimator : PlayableLayerBehaviour
{
    private static readonly int BodyRotate = Animator.StringToHash("BodyRotate");

    public List<PlayableClipData?> clipDatas = [];

    /// <summary>With both hooks, the state machine is told how far a clip on the two halves turns the body.</summary>
    public SceneNode? bodyHook;
    public SceneNode? rootHook;

    private Dictionary<int, PlayableClipData> clipDic = [];

    private PlayableClipLayer? ShownLayer =>
        layerIndex switch
        {
            EActiveLayerIndex.Full => fulllayer,
            EActiveLayerIndex.MixUpAndDown => uplayer,
            _ => null,
        };

    /// <summary>A clip returns to the state machine at its end, or at once if it loops.</summary>
    public void Play(int id, int layerIndex) => PlayClip(id, 0f, layerIndex, true);

    public void Play(string name, int layerIndex) => Play(Animator.StringToHash(name), layerIndex);

    /// <summary>
    /// A clip returns to the state machine after some seconds of game time; never if they are negative.
    /// </summary>
    public void PlayByTime(int id, int layerIndex, float exitTime) => PlayClip(id, exitTime, layerIndex, false);

    public void PlayByTime(string name, int layerIndex, float exitTime) =>
        PlayByTime(Animator.StringToHash(name), layerIndex, exitTime);

    /// <summary>
    /// Like <see cref="PlayByTime(int, int, float)"/>, but a clip that does not loop takes its own length.
    /// </summary>
    public void PlayByTimeAuto(int id, int layerIndex, float exitTime) =>
        PlayClip(id, exitTime, layerIndex, exitTime >= 0f);

    public void PlayByTimeAuto(string name, int layerIndex, float exitTime) =>
        PlayByTimeAuto(Animator.StringToHash(name), layerIndex, exitTime);

    public void StopClip()
    {
        Restart();
        PlayAnimator();
    }

    /// <summary>The exit time runs on during the pause.</summary>
    public void Pause() => SetPaused(true);

    public void Restart() => SetPaused(false);

    /// <summary>The position in the shown clip, from 0 to 1. It is 0 while the state machine is shown.</summary>
    public float GetTimeByRange() => ShownLayer?.GetTime() ?? 0f;

    /// <summary>Moves the shown clip, but only during a pause. Of the two halves, it moves only the upper.</summary>
    public void SetTimeByRange(float time)
    {
        if (isPause)
            ShownLayer?.SetTime(Maths.Clamp01(time));
    }

    public void SetSpeed(float speed)
    {
        if (Machine is null || !float.IsFinite(speed))
            return;
        m_timeScale = speed;
        if (m_animator != null)
            m_animator.Speed = speed;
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

    protected override void EachFrame()
    {
        base.EachFrame();
        if (isPause || bodyHook == null || rootHook == null)
            return;
        bool isMixed = layerIndex == EActiveLayerIndex.MixUpAndDown;
        SetFloat(BodyRotate, isMixed ? Vector3.Dot(Level(-bodyHook.Right), Level(rootHook.Right)) : 0f);

        static Vector3 Level(Vector3 direction) => (direction with { Y = 0f }).Normalized;
    }

    private void PlayClip(int id, float exitTime, int layer, bool reset)
    {
        if (!HasGraph)
            return;
        Restart();
        if (!clipDic.TryGetValue(id, out PlayableClipData? entry))
        {
            if (TryPlayState(id, minLayersForHits: 1))
                PlayAnimator();
        }
        else if (!string.IsNullOrEmpty(entry.fullName))
        {
            SetExitTime(exitTime);
            PlayClipByTime(entry.fullName, (EActiveLayerIndex)layer, entry.crossTime, reset);
        }
    }
}
