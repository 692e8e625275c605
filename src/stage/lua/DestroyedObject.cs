using Stage;

namespace LuaRuntime;

/// <summary>
/// A destroyed object that a script still names, without keeping it in memory. A screen's table holds its controls, and
/// their callbacks hold the table: neither collector sees the whole of that ring, so it has to be opened on this side.
/// </summary>
internal sealed class DestroyedObject(StageObject destroyed)
{
    private readonly WeakReference<StageObject> original = new(destroyed);
    private readonly Type type = destroyed.GetType();
    private readonly int instanceId = destroyed.InstanceId;

    /// <summary>The very object for as long as anybody could tell the difference.</summary>
    public StageObject Object
    {
        get
        {
            if (!original.TryGetTarget(out StageObject? known))
                original.SetTarget(known = StageObject.Remains(type, instanceId));
            return known;
        }
    }
}
