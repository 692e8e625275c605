namespace VQ.Manager;

/// <summary>Caches the localised texts fetched from scripts. An entry expires after a minute without use.</summary>
public class VQ_i18nCacheManager : VQ_SingletonSceneObject<VQ_i18nCacheManager>
{
    private const int C_DETECT_TIME = 60000;

    /// <summary>The minimum lifetime of an unused entry, in seconds.</summary>
    private const int C_MIN_EXIST_TIME = 60;

    private readonly Dictionary<string, Data> pool = [];
    private int _TaskId = -1;

    protected override void WhenCreated() => _TaskId = VQ_Scheduler.Interval(Check, C_DETECT_TIME);

    protected override void WhenDestroyed() => VQ_Scheduler.RemoveTask(_TaskId);

    /// <summary>Returns the localised text, or an empty string if the scripts do not have it.</summary>
    public string Get(string tableName, int id, bool forceRefresh)
    {
        if (!pool.TryGetValue(tableName, out Data? table))
            pool.Add(tableName, table = new Data(tableName));
        return table.Get(id, forceRefresh);
    }

    /// <summary>Clears the cache, for example when the language changes.</summary>
    public void Reset() => pool.Clear();

    /// <summary>Clears the cache and stops the periodic expiry.</summary>
    public void Clear()
    {
        VQ_Scheduler.RemoveTask(_TaskId);
        pool.Clear();
        Data.S_DataInfoPool.Clear();
    }

    public void Check()
    {
        foreach (Data table in pool.Values)
            table.Update();
    }

    /// <summary>The texts of one table.</summary>
    public class Data(string _TableName)
    {
        [PerProcess]
        internal static readonly VQ_ObjectPool<DataInfo> S_DataInfoPool = new();

        private readonly Dictionary<int, DataInfo> _TableDataDic = [];
        private readonly List<int> _WannaRemove = [];

        public string Get(int id, bool forceRefresh)
        {
            float now = Time.SinceStart;
            if (_TableDataDic.TryGetValue(id, out DataInfo? known))
            {
                known.SetDataInfo(forceRefresh ? GetTextFromTable(id) : known.Text, now);
                return known.Text;
            }
            string text = GetTextFromTable(id);
            if (text.Length > 0)
                return Add(id, text, now).Text;
            DebugLog.Error(
                $"<color=red><b>[策划]</b></color>  {_TableName}[{id}] is not exist, or there are problems. Please check table."
            );
            return "";
        }

        public string GetTextFromTable(int id) => Util.CallI18N(_TableName, id) ?? "";

        public DataInfo Add(int id, string text, float time)
        {
            DataInfo info = S_DataInfoPool.New();
            info.SetDataInfo(text, time);
            return _TableDataDic[id] = info;
        }

        public void Recycle(int id)
        {
            if (_TableDataDic.Remove(id, out DataInfo? info))
                S_DataInfoPool.Recycle(info);
        }

        public void Clear() => _TableDataDic.Clear();

        public void Update()
        {
            foreach (var (id, info) in _TableDataDic)
                if (Time.SinceStart >= info.Time + C_MIN_EXIST_TIME)
                    _WannaRemove.Add(id);
            foreach (int id in _WannaRemove)
                Recycle(id);
            _WannaRemove.Clear();
        }

        public override string ToString() =>
            "当前存在的文本:\n" + string.Concat(_TableDataDic.Select(entry => $"{entry.Key} : {entry.Value.Text}\n"));
    }

    public class DataInfo : IResetable
    {
        public string Text { get; private set; } = "";

        /// <summary>The real time of the last access.</summary>
        public float Time { get; private set; }

        public void SetDataInfo(string text, float time) => (Text, Time) = (text, time);

        public void New() { }

        public void Reset() => SetDataInfo("", 0f);
    }
}
