namespace VQ.Base;

public static partial class VQ_Scheduler
{
    /// <summary>
    /// Remembers the tasks of one owner, who removes them all with <see cref="Destroy"/>. Intervals here are seconds.
    /// Keep the proxy in a variable: once nobody holds it, the next garbage collection ends its tasks. Proxies that are
    /// given the same function share one task, which ends with the first of them; a callback made with the owner's
    /// table has a task of its own.
    /// </summary>
    public sealed class Proxy
    {
        private List<int>? mTaskIds = [];

        /// <summary>
        /// Captured with the first task, because the finalizer runs on its own thread and possibly after the host has
        /// ended.
        /// </summary>
        private MainThreadQueue? mainThread;

        ~Proxy()
        {
            if (mTaskIds is not null)
                mainThread?.Post(Destroy);
        }

        public int EnterFrame(Action action) => Record(VQ_Scheduler.EnterFrame(action));

        public int Timeout(Action action, float interval = 0f, bool ignoreTimeScale = true) =>
            Interval(action, interval, 1, ignoreTimeScale);

        public int Interval(Action action, float interval, bool ignoreTimeScale = true) =>
            Interval(action, interval, 0, ignoreTimeScale);

        public int Interval(Action action, float interval, int repeatCount, bool ignoreTimeScale = true) =>
            Record(Add(action, ToMilliseconds(interval), repeatCount, ignoreTimeScale));

        private static int ToMilliseconds(float seconds) => (int)MathF.Round(seconds * 1000f);

        public bool Complete(ref int taskId) => VQ_Scheduler.Complete(ref taskId);

        public bool Remove(ref int taskId) => VQ_Scheduler.Remove(ref taskId);

        public bool Remove(Action action) => VQ_Scheduler.Remove(action);

        /// <summary>Removes every task of this owner. Tasks added later run, but are not remembered.</summary>
        public void Destroy()
        {
            List<int> ids = mTaskIds ?? [];
            mTaskIds = null;
            for (int i = ids.Count - 1; i >= 0; i--)
                RemoveTask(ids[i]);
        }

        public int Record(int taskId)
        {
            if (mTaskIds is null)
            {
                DebugLog.Info("Task list has been destroy but you still access it." + taskId);
                return -1;
            }
            mainThread = StageHost.Current.Queue;
            mTaskIds.Add(taskId);
            return taskId;
        }
    }
}
