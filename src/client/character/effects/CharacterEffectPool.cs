using VQ.AB;

/// <summary>Keeps inactive copies of effect templates for reuse, by name. It never trims itself.</summary>
public static partial class CharacterEffectPool
{
    [PerHost]
    private static Dictionary<string, Stack<SceneObject>>? m_GOInstantiateCachesDic;

    /// <summary>Returns an inactive copy of a template, or null if there is no such template.</summary>
    public static SceneObject? GetGO(string name) => PopFromCaches(name);

    /// <summary>Deactivates a copy and keeps it under its current name.</summary>
    public static void Relese(SceneObject? go) => PushToCaches(go);

    private static SceneObject? PopFromCaches(string name)
    {
        // A scene change destroys the copies that wait here.
        while (m_GOInstantiateCachesDic?.GetValueOrDefault(name) is { Count: > 0 } idle)
            if (idle.Pop() is var pooled && pooled != null)
                return pooled;
        SceneObject? copy = VQ_SceneObject_AB.CreateInstantiateLua(name);
        if (copy == null)
            return null;
        copy.SetActive(false);
        copy.Name = name;
        return copy;
    }

    private static void PushToCaches(SceneObject? go)
    {
        if (go == null)
            return;
        go.SetActive(false);
        m_GOInstantiateCachesDic ??= [];
        if (!m_GOInstantiateCachesDic.TryGetValue(go.Name, out Stack<SceneObject>? idle))
            m_GOInstantiateCachesDic[go.Name] = idle = [];
        idle.Push(go);
    }
}
