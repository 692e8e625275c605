/*
 * Keeps the clones of one template for reuse and destroys those that stay idle too long.
 * VQ_CacheManager calls New, which takes an idle instance or clones the template, and later
 * Recycle, which deactivates the instance and takes it back. An instance is in _UsedDic while
 * handed out and joins the end of _UnusedQueue when returned, so the front holds the earliest
 * returned. Update runs in each fixed step, drops destroyed instances and ages the front of that
 * queue.
 */
using VQ.AB;

namespace VQ.Manager;

public partial class VQ_CacheManager
{
    /// <summary>
    /// Untyped view that lets the manager keep pools of different asset types in one dictionary.
    /// Handing out and returning need T, so the manager casts to Data&lt;T&gt; there, and a key
    /// used with another T yields no pool.
    /// </summary>
    public interface IData
    {
        void Update(float dt);
        void Clear();
        bool IsUsed(int instanceID);
        int Size { get; }
        int UseSize { get; }
        StageObject? GetAsset();
        bool SetAsset(StageObject? asset);
        void GC();
    }

    /// <summary>Where an instance is placed. Without a parent it goes below the root of the instances in use.</summary>
    internal readonly record struct Placement(
        Vector3? Position = null,
        Quaternion Rotation = default,
        SceneNode? Parent = null
    );

    /// <summary>The pool of one template's instances. Those that have been idle longest are evicted first.</summary>
    private sealed class Data<T>(T source, float clearTime) : IData
        where T : StageObject
    {
        /// <summary>
        /// Wraps an instance in use as well as an idle one. The same object moves between the two
        /// collections, so time and uses carry over.
        /// </summary>
        private sealed class UnusedItem(T instance)
        {
            public readonly T Instance = instance;

            /// <summary>The total idle time in seconds. Using the instance does not reset it.</summary>
            public float time;
            /// <summary>
            /// Rises by one at each hand-out. A holder that remembered 1 and now reads 2 knows that
            /// the instance was returned and handed out again.
            /// </summary>
            public int uses;
            public bool isReturning;
        }

        private readonly List<UnusedItem> _UnusedQueue = [];
        private readonly Dictionary<int, UnusedItem> _UsedDic = [];
        private readonly string srcName = source.Name;
        /// <summary>
        /// Rounded up to whole seconds, so 2.5 becomes 3. The initializer reads the constructor
        /// parameter, but Update reads this field.
        /// </summary>
        private readonly float clearTime = MathF.Ceiling(clearTime);
        private readonly VQ_PressureControl _PressureControl = new((int)MathF.Ceiling(clearTime), 1);
        private T src = source;

        public int Size => _UnusedQueue.Count + _UsedDic.Count;
        public int UseSize => _UsedDic.Count;

        public bool IsUsed(int instanceID) => _UsedDic.ContainsKey(instanceID);

        public int CurrentUse(int instanceID) => _UsedDic.GetValueOrDefault(instanceID)?.uses ?? 0;

        public StageObject? GetAsset() => src;

        /// <summary>
        /// An asset of another type leaves the current template in place. The result tells
        /// CheckPool whether the pool has a template to clone.
        /// </summary>
        public bool SetAsset(StageObject? asset)
        {
            if (asset is T source)
                src = source;
            return src != null;
        }

        /// <summary>
        /// A rotation counts only together with a position; without one it is ignored.
        /// </summary>
        public T? New(Placement at)
        {
            UnusedItem? idle = TakeIdle();
            UnusedItem item = idle ?? Clone(at);
            // Activation runs hooks, which may already return the instance or set a delay for that.
            item.uses++;
            _UsedDic[item.Instance.InstanceId] = item;
            bool isPlaced = idle is null && (at.Position is not null || at.Parent != null); // a clone was made at its place
            if (!isPlaced && item.Instance is SceneObject o)
            {
                o.Node.SetParent(at.Parent == null ? GetInstance().GetUsedRoot() : at.Parent, false);
                if (at.Position is { } position)
                    (o.Node.Position, o.Node.Rotation) = (position, at.Rotation);
                o.SetActive(true);
            }
            return item.Instance;
        }

        /// <summary>
        /// Takes the most recently returned instance, so that older ones can reach their time
        /// limit. Destroyed or doomed ones are dropped on the way.
        /// </summary>
        private UnusedItem? TakeIdle()
        {
            while (_UnusedQueue.Count > 0)
            {
                UnusedItem last = _UnusedQueue[^1];
                _UnusedQueue.RemoveAt(_UnusedQueue.Count - 1);
                if (last.Instance != null && !last.Instance.IsDoomed)
                    return last;
            }
            return null;
        }

        private UnusedItem Clone(Placement at)
        {
            T instance = (
                at.Position is { } position
                    ? VQ_SceneObject_AB.InstantiateLua(src, position, at.Rotation, at.Parent)
                    : VQ_SceneObject_AB.InstantiateLua(src, at.Parent)
            )!;
            instance.Name = srcName;
            // Only new clones raise the pressure; reuse does not.
            _PressureControl.Up();
            return new(instance);
        }

        public void Recycle(int id)
        {
            if (!_UsedDic.TryGetValue(id, out UnusedItem? item) || item.isReturning)
                return;
            item.isReturning = true; // deactivation runs hooks, which may return the instance again
            if (item.Instance != null && item.Instance is SceneObject o)
            {
                o.SetActive(false);
                o.Node.SetParent(GetInstance().GetUnusedRoot(), false);
            }
            item.isReturning = false;
            // If a hook has cleared the pool meanwhile, Remove returns false and the instance must
            // not be queued again.
            if (_UsedDic.Remove(id) && item.Instance != null)
                _UnusedQueue.Add(item);
        }

        public void GC()
        {
            _UnusedQueue.RemoveAll(item => item.Instance == null);
            foreach (var (id, item) in _UsedDic)
                if (item.Instance == null)
                    _UsedDic.Remove(id);
        }

        public void Update(float dt)
        {
            GC(); // instances may have been destroyed with their scene or their parent
            if (_UnusedQueue.Count == 0)
            {
                _PressureControl.Update();
                return;
            }
            // A pool that keeps no instances has no pressure.
            float ratio = _PressureControl.CurrentPressure > 0 ? _PressureControl.StepDownRatio : 1f;
            // Only the front share ages: with a ratio of 0.5 and 5 idle instances, indexes 2 to 0
            // do. Counting down keeps the remaining indexes valid after RemoveAt.
            for (int i = (int)MathF.Ceiling(ratio * _UnusedQueue.Count) - 1; i >= 0; i--)
            {
                UnusedItem item = _UnusedQueue[i];
                item.time += dt;
                if (item.time < clearTime)
                    continue;
                VQ_SceneObject_AB.DestroyLua(item.Instance);
                _UnusedQueue.RemoveAt(i);
            }
        }

        /// <summary>
        /// Destroys instances still in use too. The template stays, so New can clone again.
        /// </summary>
        public void Clear()
        {
            foreach (UnusedItem item in _UsedDic.Values.Concat(_UnusedQueue))
                VQ_SceneObject_AB.DestroyLua(item.Instance);
            _UsedDic.Clear();
            _UnusedQueue.Clear();
        }

        /// <summary>
        /// Also writes the IDs of all instances to the error log.
        /// </summary>
        public override string ToString()
        {
            IEnumerable<int> idle = _UnusedQueue.Select(item => item.Instance.InstanceId);
            DebugLog.Error($"使用的ID：\n{string.Join('\n', _UsedDic.Keys)}\n未使用的ID：\n{string.Join('\n', idle)}");
            return $"未使用个数为：{_UnusedQueue.Count} 正在使用的对象为：{_UsedDic.Count}";
        }
    }
}
