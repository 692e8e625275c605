/// <summary>
/// Timers in named groups that can be paused and scaled. Countdowns follow their group's pause and scale; timers set
/// for a point in real time are only held back by a pause. All fire late in the frame.
/// </summary>
public sealed partial class TimerUtil : ScriptComponent
{
    public delegate void TimeoutDelegate();

    private const string DefaultGroup = "default";

    private sealed class TimeoutData(
        bool isTargetTime,
        float timeout,
        int times,
        float interval,
        TimeoutDelegate? callback
    )
    {
        /// <summary>
        /// For a timer set to a point in time, the moment it is next due; for a countdown, the
        /// scaled seconds that remain.
        /// </summary>
        private float left = timeout;
        private int runs = times;

        public object? Target => callback?.Target;

        /// <summary>Fires at most once per pass. Returns true after the last run.</summary>
        public bool OnTimer(float time, float deltaTime)
        {
            if (!isTargetTime)
                left -= deltaTime;
            if (isTargetTime ? time < left : left > 0f)
                return false;
            // A callback that throws is logged and still counts as a run, so it does not keep the
            // timers after it from their turn.
            try
            {
                callback?.Invoke();
            }
            catch (Exception error)
            {
                DebugLog.Error(error.StackTrace);
            }
            // Adding to the old value keeps the overshoot, so repeats do not drift: a 1 s
            // countdown that fires at -0.25 has 0.75 left. A timer several intervals behind
            // catches up by one run per pass.
            left += interval;
            // Only a positive number is counted down; with 0 or less the result stays false, and
            // the timer repeats until it is cleared.
            return runs > 0 && --runs == 0;
        }
    }

    [PerHost]
    private static TimerUtil? timer_instance;

    [PerHost]
    private static bool destroyed;

    /// <summary>
    /// Starts at 1, because Add returns 0 when there is no instance.
    /// </summary>
    [PerHost]
    private static int id_count = 1;

    private readonly Queue<Action> _Operations = new();
    private readonly Dictionary<int, TimeoutData> _CurrentTimers = [];
    /// <summary>
    /// An id is added here together with its timer, but stays behind when the timer ends or is
    /// cleared by id; Pass drops such ids.
    /// </summary>
    private readonly Dictionary<string, List<int>> _TimerGroup = [];
    private readonly Dictionary<string, float> _TimerGroupScale = [];
    private readonly HashSet<string> _PausedGroups = [];
    private float _LastTime = GetTimeNow();
    private bool _IsProcessing;

    /// <summary>Null once the instance has been destroyed; from then on all members do nothing.</summary>
    public static TimerUtil? instance
    {
        get
        {
            if (timer_instance != null || destroyed)
                return timer_instance;
            timer_instance = new SceneObject("Game Timer").AddComponent<TimerUtil>();
            KeepAcrossScenes(timer_instance);
            return timer_instance;
        }
    }

    public static float GetTimeNow() => Time.SinceStart;

    public static int SetTimeout(float timeout, TimeoutDelegate callback) => SetTimeoutRepeat(1, timeout, callback);

    /// <param name="times">0 or less: for ever.</param>
    public static int SetTimeoutRepeat(int times, float timeout, TimeoutDelegate callback) =>
        Add(DefaultGroup, new(true, GetTimeNow() + timeout, times, timeout, callback));

    public static int SetCountdown(float timeout, TimeoutDelegate callback) =>
        SetCountdown(timeout, DefaultGroup, callback);

    public static int SetCountdown(float timeout, string group, TimeoutDelegate callback) =>
        SetCountdownRepeat(1, timeout, group, callback);

    public static int SetCountdownRepeat(int times, float timeout, TimeoutDelegate callback) =>
        SetCountdownRepeat(times, timeout, DefaultGroup, callback);

    public static int SetCountdownRepeat(int times, float timeout, string group, TimeoutDelegate callback) =>
        Add(group, new(false, timeout, times, timeout, callback));

    private static int Add(string group, TimeoutData timer)
    {
        TimerUtil? timers = instance;
        if (timers == null)
            return 0;
        // The id can be used even if the addition is deferred: operations run in order, so a
        // ClearTimer call made later finds the timer already added.
        int id = id_count++;
        timers.Do(() =>
        {
            timers._CurrentTimers.Add(id, timer);
            if (!timers._TimerGroup.TryGetValue(group, out List<int>? ids))
                timers._TimerGroup.Add(group, ids = []);
            ids.Add(id);
        });
        return id;
    }

    public static void PauseTimerGroup(string group) => Queue(timers => timers._PausedGroups.Add(group));

    public static void ResumeTimeGroup(string group) => Queue(timers => timers._PausedGroups.Remove(group));

    public static void SetGroupTimeScale(string group, float timeScale) =>
        Queue(timers => timers._TimerGroupScale[group] = timeScale);

    /// <summary>
    /// Enqueues without processing: a pause, resume or scale takes effect when a timer is next
    /// added or cleared, or else at the end of the frame's pass, after the due timers have fired.
    /// </summary>
    private static void Queue(Action<TimerUtil> operation)
    {
        TimerUtil? timers = instance;
        if (timers != null)
            timers._Operations.Enqueue(() => operation(timers));
    }

    public static void ClearTimer(int id) => Clear(timers => timers._CurrentTimers.Remove(id));

    /// <summary>Removes every timer whose callback has this object as its target.</summary>
    public static void ClearTimer(object target) =>
        Clear(timers =>
        {
            // A lambda that captures locals has its closure as target, so its timer is not found
            // by passing the object that created it.
            foreach (var (id, timer) in timers._CurrentTimers.ToArray())
                if (ReferenceEquals(timer.Target, target))
                    timers._CurrentTimers.Remove(id);
        });

    /// <summary>
    /// An argument typed as string picks this overload and not the one by target. The group's pause
    /// and scale remain, and apply to timers added to it later.
    /// </summary>
    public static void ClearTimer(string group) =>
        Clear(timers =>
        {
            if (!timers._TimerGroup.Remove(group, out List<int>? ids))
                return;
            foreach (int id in ids)
                timers._CurrentTimers.Remove(id);
        });

    private static void Clear(Action<TimerUtil> operation)
    {
        TimerUtil? timers = instance;
        if (timers != null)
            timers.Do(() => operation(timers));
    }

    private void Do(Action operation)
    {
        _Operations.Enqueue(operation);
        Process();
    }

    /// <summary>Changes requested by a callback are deferred until all callbacks have run.</summary>
    private void Process(bool pass = false)
    {
        // Reached when a callback or an operation calls Do: its change is already queued, and the
        // outer call's loop carries it out. Adding a new group at once would break the enumeration
        // in Pass.
        if (_IsProcessing)
            return;
        _IsProcessing = true;
        if (pass)
            Pass();
        while (_Operations.TryDequeue(out Action? operation))
            operation();
        _IsProcessing = false;
    }

    private void Pass()
    {
        float now = GetTimeNow();
        float delta = now - _LastTime;
        // Moves on even while groups are paused, so a countdown is not charged for the paused time
        // when its group resumes.
        _LastTime = now;
        foreach (var (group, ids) in _TimerGroup)
        {
            if (_PausedGroups.Contains(group))
                continue;
            float scale = _TimerGroupScale.GetValueOrDefault(group, 1f);
            // Runs backwards, so that RemoveAt shifts only ids already visited.
            for (int i = ids.Count - 1; i >= 0; i--)
            {
                int id = ids[i];
                if (!_CurrentTimers.TryGetValue(id, out TimeoutData? timer))
                    ids.RemoveAt(i);
                else if (timer.OnTimer(now, delta * scale))
                    _Operations.Enqueue(() => _CurrentTimers.Remove(id));
            }
        }
    }

    protected override void EachLateFrame() => Process(true);

    /// <summary>
    /// From here on the instance property makes no replacement, so a late call cannot create a new
    /// timer object.
    /// </summary>
    protected override void WhenDestroyed() => destroyed = true;
}
