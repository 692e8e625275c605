using Stage;

namespace LuaRuntime;

/// <summary>
/// A weak reference to a destroyed object that a script still refers to. A screen's table holds its controls and their
/// callbacks hold the table; neither garbage collector sees that whole cycle, so it is broken on this side.
/// </summary>
internal sealed class DestroyedObject(StageObject destroyed)
{
    private readonly WeakReference<StageObject> original = new(destroyed);
    private readonly Type type = destroyed.GetType();
    private readonly int instanceId = destroyed.InstanceId;

    /// <summary>
    /// The original object while anything else keeps it alive, and afterwards a stand-in with the same id.
    /// </summary>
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
