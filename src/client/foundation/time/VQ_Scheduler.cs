namespace VQ.Base;

/// <summary>
/// Runs actions every frame, once after a delay, or repeatedly, in milliseconds of real or scaled game time. An action
/// has at most one task: adding it again returns the existing task. Main thread only.
/// </summary>
public static partial class VQ_Scheduler
{
    private const int EveryFrame = -1;

    [PerProcess]
    private static int mUniqueId;

    /// <summary>Per-frame tasks, followed by the others in order of due time; see <see cref="InsertTask"/>.</summary>
    [PerHost]
    private static readonly List<Task> mTaskList = [];

    [PerHost]
    private static readonly Dictionary<int, Task> mTaskMap = [];

    [PerHost]
    private static readonly Dictionary<Action, Task> mTaskDict = [];

    /// <summary>The tasks that run in this frame.</summary>
    [PerProcess]
    private static readonly List<Task> mDueTasks = [];

    /// <summary>
    /// The number of per-frame tasks that also have an interval. Only these can be sorted behind tasks that are not
    /// due.
    /// </summary>
    [PerHost]
    private static int mUnsortedCount;

    // Ids are not reset between hosts, so that a proxy that outlives its host cannot remove another host's tasks.

    /// <param name="repeat">-1: every frame; 0: for ever; else the runs that are left.</param>
    public sealed class Task(Action action, int interval, int repeat, long nextExecTime, bool ignoreTimeScale)
    {
        public Task(Action action)
            : this(action, 0, EveryFrame, 0, true) { }

        public int id { get; } = ++mUniqueId;
        public Action action { get; } = action;
        public int interval { get; } = interval;
        public int repeat { get; set; } = repeat;
        public long nextExecTime { get; set; } = nextExecTime;
        public bool ignoreTimeScale { get; } = ignoreTimeScale;
        public bool destroyed { get; set; }
        internal bool isScattered => repeat == EveryFrame && interval > 0;
    }

    /// <summary>Seconds on the real clock, or on the scaled one.</summary>
    public static float GetTimer(bool ignoreTimeScale = true) => ignoreTimeScale ? Time.SinceStart : Time.Now;

    private static long Milliseconds(bool ignoreTimeScale) =>
        (long)((ignoreTimeScale ? Time.SinceStartAsDouble : Time.NowAsDouble) * 1000);

    public static int EnterFrame(Action action) => Add(action, 0, EveryFrame, true);

    public static int Timeout(Action action, int interval = 0, bool ignoreTimeScale = true) =>
        Add(action, interval, 1, ignoreTimeScale);

    public static int Interval(Action action, int interval, bool ignoreTimeScale = true) =>
        Add(action, interval, 0, ignoreTimeScale);

    public static int Interval(Action action, int interval, int repeatCount, bool ignoreTimeScale = true) =>
        Add(action, interval, repeatCount, ignoreTimeScale);

    public static int Add(Action action, int interval, int repeatCount, bool ignoreTimeScale)
    {
        if (mTaskDict.TryGetValue(action, out Task? known))
            return known.id;
        _ = VQ_SchedulerExecutorBehaviour.Instance;
        Task task = new(action, interval, repeatCount, Milliseconds(ignoreTimeScale) + interval, ignoreTimeScale);
        if (repeatCount == EveryFrame)
            mTaskList.Insert(Math.Max(0, mTaskList.FindIndex(t => t.repeat != EveryFrame)), task);
        else
            InsertTask(task);
        if (task.isScattered)
            mUnsortedCount++;
        mTaskMap.Add(task.id, task);
        mTaskDict.Add(action, task);
        return task.id;
    }

    /// <summary>Inserts a task before the first one that is due later, ignoring per-frame tasks.</summary>
    public static void InsertTask(Task task)
    {
        int low = 0;
        int high = mTaskList.Count;
        int place = high;
        while (low < high)
        {
            int middle = (low + high) / 2;
            int at = middle;
            while (at < high && mTaskList[at].repeat == EveryFrame)
                at++;
            if (at == high)
                high = middle;
            else if (mTaskList[at].nextExecTime > task.nextExecTime)
                (place, high) = (at, middle);
            else
                low = at + 1;
        }
        mTaskList.Insert(place, task);
    }

    /// <summary>Removes the task and, if it existed, sets the caller's id to 0.</summary>
    public static bool Remove(ref int taskId)
    {
        if (!RemoveTask(taskId))
            return false;
        taskId = 0;
        return true;
    }

    public static bool RemoveTask(int taskId) => mTaskMap.TryGetValue(taskId, out Task? task) && Remove(task);

    public static bool Remove(Action action) => mTaskDict.TryGetValue(action, out Task? task) && Remove(task);

    private static bool Remove(Task task)
    {
        Forget(task);
        mTaskList.Remove(task);
        return true;
    }

    private static void Forget(Task task)
    {
        task.destroyed = true;
        if (task.isScattered)
            mUnsortedCount--;
        mTaskDict.Remove(task.action);
        mTaskMap.Remove(task.id);
    }

    /// <summary>Runs the task at once and removes it. The action may already add itself again.</summary>
    public static bool Complete(ref int taskId)
    {
        if (!mTaskMap.TryGetValue(taskId, out Task? task))
            return false;
        Remove(ref taskId);
        task.action();
        return true;
    }

    /// <summary>Runs the tasks that are due. Tasks added meanwhile wait for the next frame.</summary>
    internal static void Run()
    {
        long realNow = Milliseconds(true);
        long gameNow = Milliseconds(false);
        long latest = Math.Max(realNow, gameNow);
        foreach (Task task in mTaskList)
        {
            if (task.repeat == EveryFrame || task.nextExecTime <= latest)
                mDueTasks.Add(task);
            else if (mUnsortedCount == 0)
                break;
        }
        foreach (Task task in mDueTasks)
            GiveTurn(task, task.ignoreTimeScale ? realNow : gameNow);
        mDueTasks.Clear();
    }

    private static void GiveTurn(Task task, long now)
    {
        if (task.destroyed)
            return;
        if (task.repeat == EveryFrame && task.interval <= 0)
        {
            if (task.interval == 0)
                DebugLog.Guard(task.action);
            return;
        }
        if (now < task.nextExecTime)
            return;

        mTaskList.Remove(task);
        if (task.repeat > 0 && --task.repeat == 0)
            Forget(task);
        DebugLog.Guard(task.action);
        if (task.destroyed)
            return;
        task.nextExecTime = now + task.interval;
        InsertTask(task);
    }
}
