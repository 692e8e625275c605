using System.Text;
using VQ.Manager;

namespace VQ.AB;

/// <summary>Clones objects and remembers each clone with its template, so that the template is given back with the last clone, whoever
/// destroyed it.</summary>
public class VQ_SceneObject_AB
{
    private const int C_INTERVAL_TIME = 30000;

    private sealed record VQ_InstantiateInfo(StageObject InstantiateGo, int AssetID, string AssetName);

    private static readonly Dictionary<int, VQ_InstantiateInfo> _InstantiateDic = [];
    private static readonly Dictionary<int, List<StageObject>> _Asset2Instantiate = [];
    private static int S_GCTimerID = -1;

    static VQ_SceneObject_AB() => StageHost.HostEnded += () =>
    {
        _InstantiateDic.Clear();
        _Asset2Instantiate.Clear();
        S_GCTimerID = -1;
    };

    public static StageObject? InstantiateLua(StageObject? original) => InstantiateLua<StageObject>(original);
    public static StageObject? InstantiateLua(StageObject? original, Vector3 position, Quaternion rotation) => InstantiateLua<StageObject>(original, position, rotation);
    public static StageObject? InstantiateLua(StageObject? original, SceneNode? parent) => InstantiateLua<StageObject>(original, parent);
    public static StageObject? InstantiateLua(StageObject? original, Vector3 position, Quaternion rotation, SceneNode? parent) => InstantiateLua<StageObject>(original, position, rotation, parent);
    public static StageObject? InstantiateLua(StageObject? original, SceneNode? parent, bool instantiateInWorldSpace) => InstantiateLua<StageObject>(original, parent, instantiateInWorldSpace);

    public static T? InstantiateLua<T>(T? original) where T : StageObject => Record(original, o => StageObject.Instantiate(o));
    public static T? InstantiateLua<T>(T? original, Vector3 position, Quaternion rotation) where T : StageObject => Record(original, o => StageObject.Instantiate(o, position, rotation));
    public static T? InstantiateLua<T>(T? original, SceneNode? parent) where T : StageObject => Record(original, o => StageObject.Instantiate(o, parent));
    public static T? InstantiateLua<T>(T? original, Vector3 position, Quaternion rotation, SceneNode? parent) where T : StageObject => Record(original, o => StageObject.Instantiate(o, position, rotation, parent));
    public static T? InstantiateLua<T>(T? original, SceneNode? parent, bool instantiateInWorldSpace) where T : StageObject => Record(original, o => StageObject.Instantiate(o, parent, instantiateInWorldSpace));

    private static T? Record<T>(T? original, Func<T, T> clone) where T : StageObject
    {
        if (original == null) return null;
        T copy = clone(original);
        AddInstantiateInfo(copy, original);
        return copy;
    }

    private static SceneObject? Template(string name) => VQ_ResourceManager.LoadAsset<SceneObject>(name);

    public static SceneObject? CreateInstantiateLua(string name) => InstantiateLua(Template(name));
    public static SceneObject? CreateInstantiateLua(string name, Vector3 position, Quaternion rotation) => InstantiateLua(Template(name), position, rotation);
    public static SceneObject? CreateInstantiateLua(string name, SceneNode? parent) => InstantiateLua(Template(name), parent);
    public static SceneObject? CreateInstantiateLua(string name, Vector3 position, Quaternion rotation, SceneNode? parent) => InstantiateLua(Template(name), position, rotation, parent);
    public static SceneObject? CreateInstantiateLua(string name, SceneNode? parent, bool instantiateInWorldSpace) => InstantiateLua(Template(name), parent, instantiateInWorldSpace);

    public static void CreateInstantiateAsyncLua(string name, Action<SceneObject?> call) => Create(name, call, t => InstantiateLua(t));
    public static void CreateInstantiateAsyncLua(string name, Vector3 position, Quaternion rotation, Action<SceneObject?> call) => Create(name, call, t => InstantiateLua(t, position, rotation));
    public static void CreateInstantiateAsyncLua(string name, SceneNode? parent, Action<SceneObject?> call) => Create(name, call, t => InstantiateLua(t, parent));
    public static void CreateInstantiateAsyncLua(string name, Vector3 position, Quaternion rotation, SceneNode? parent, Action<SceneObject?> call) => Create(name, call, t => InstantiateLua(t, position, rotation, parent));
    public static void CreateInstantiateAsyncLua(string name, SceneNode? parent, bool instantiateInWorldSpace, Action<SceneObject?> call) => Create(name, call, t => InstantiateLua(t, parent, instantiateInWorldSpace));

    private static void Create(string name, Action<SceneObject?>? call, Func<SceneObject?, SceneObject?> clone)
    {
        if (call is null) DebugLog.Error("禁止回调为 null");
        else VQ_ResourceManager.LoadAssetAsync(name, (int)AssetTypeE.SceneObject, asset => call(clone(asset as SceneObject)));
    }

    public static void AddInstantiateInfo(StageObject clone, StageObject source)
    {
        if (S_GCTimerID == -1) CreateTimer();
        _InstantiateDic[clone.InstanceId] = new(clone, source.InstanceId, source.Name);
        if (!_Asset2Instantiate.TryGetValue(source.InstanceId, out var clones)) _Asset2Instantiate[source.InstanceId] = clones = [];
        clones.Add(clone);
    }

    public static void CreateTimer() => S_GCTimerID = VQ_Scheduler.Interval(GC, C_INTERVAL_TIME, -1);

    public static void RemoveInstantiateInfo(StageObject clone)
    {
        if (!_InstantiateDic.Remove(clone.InstanceId, out VQ_InstantiateInfo? info) || !_Asset2Instantiate.TryGetValue(info.AssetID, out var clones)) return;
        clones.RemoveAll(held => ReferenceEquals(held, clone));
        if (clones.Count > 0) return;
        _Asset2Instantiate.Remove(info.AssetID);
        VQ_ResourceManager_AB.GetInstance().UnloadAsset(info.AssetID);
    }

    public static void RemoveInstantiate(StageObject? obj) { if (obj != null) RemoveInstantiateInfo(obj); }

    public static void DestroyLua(StageObject? obj) => DestroyLua(obj, 0f);

    /// <summary>Forgets the clone at once, also when it goes on living for a while.</summary>
    public static void DestroyLua(StageObject? obj, float delay)
    {
        if (obj == null) return;
        RemoveInstantiateInfo(obj);
        StageObject.Destroy(obj, delay);
    }

    public static void Clear() { foreach (VQ_InstantiateInfo info in _InstantiateDic.Values.ToArray()) DestroyLua(info.InstantiateGo); }

    /// <summary>Drops the clones that somebody else destroyed, and gives back templates that have none left.</summary>
    public static void GC()
    {
        foreach (var (asset, clones) in _Asset2Instantiate.ToArray())
        {
            clones.RemoveAll(clone => clone == null);
            if (clones.Count > 0) continue;
            _Asset2Instantiate.Remove(asset);
            VQ_ResourceManager_AB.GetInstance().UnloadAsset(asset);
        }
        foreach (var (id, info) in _InstantiateDic.ToArray()) if (info.InstantiateGo == null) _InstantiateDic.Remove(id);
    }

    public static string Dump()
    {
        StringBuilder text = new($"[ VQ_SceneObject ]: Count {_InstantiateDic.Count}\n");
        HashSet<int> written = [];
        foreach (VQ_InstantiateInfo info in _InstantiateDic.Values)
            if (info.InstantiateGo == null) DebugLog.Error("[ SceneObjectk ]: " + info.AssetName);
            else if (_Asset2Instantiate.TryGetValue(info.AssetID, out var clones) && written.Add(info.AssetID))
                text.Append($"{info.AssetName}\n\t\t{clones.Count}\n");
        return text.ToString();
    }
}
