namespace VQEngine.Engine.Event.System;

/// <summary>
/// Hands each message at once to the one handler of its name. What a handler throws is logged and does not reach the
/// sender.
/// </summary>
public sealed class VQ_EventSystem : VQ_SingletonSceneObject<VQ_EventSystem>
{
    private readonly Dictionary<string, IEvent> eventSystemDic = [];

    /// <summary>If a handler is already registered under this name, the new one is ignored.</summary>
    public void AddEvent(string key, IEvent e)
    {
        if (eventSystemDic.TryAdd(key, e))
            Guard("Add", key, () => e.OnAddEvent());
    }

    public void RemoveEvent(string key)
    {
        if (!eventSystemDic.TryGetValue(key, out IEvent? e))
            return;
        Guard("Remove", key, () => e.OnRemove());
        eventSystemDic.Remove(key);
    }

    public IEvent? GetEvent(string key) => eventSystemDic.GetValueOrDefault(key);

    /// <summary>A handled message returns to the pool. A message without a handler is left unchanged.</summary>
    public void Handle(IMessage message)
    {
        if (!eventSystemDic.TryGetValue(message.Name, out IEvent? e))
            return;
        Guard("Handle", message.Name, () => e?.OnHandle(message));
        VQ_EventMessage.RecycleEventMessage(message as VQ_EventMessage);
    }

    private static void Guard(string what, string key, Action action)
    {
        try
        {
            action();
        }
        catch (Exception error)
        {
            DebugLog.Error($"{what} event [ {key} ] fail! Exception: {error}");
        }
    }
}
