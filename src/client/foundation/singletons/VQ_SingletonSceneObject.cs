namespace VQ.Base;

/// <summary>
/// A singleton component. The first access adopts an instance from the loaded scenes, or creates one on its own object
/// that survives scene loads. Main thread only.
/// </summary>
public abstract partial class VQ_SingletonSceneObject<T> : ScriptComponent
    where T : VQ_SingletonSceneObject<T>
{
    [PerHost]
    private protected static T? S_Instance;

    public static T Instance
    {
        get
        {
            if (S_Instance != null)
                return S_Instance;
            string objectName = "S_" + typeof(T).Name;
            T[] found = FindAll<T>().Where(one => !IsBeingDestroyed(one)).ToArray();
            if (found.Length == 1)
            {
                S_Instance = found[0];
                S_Instance.Owner.Name = objectName;
                return S_Instance;
            }
            if (found.Length > 1)
            {
                D.LogForce(
                    "You have more than one " + typeof(T).Name + " in the scene. You only need 1, it's a singleton!"
                );
                foreach (T one in found)
                    Destroy(one.Owner);
            }
            SceneObject owner = new(objectName);
            S_Instance = owner.AddComponent<T>();
            KeepAcrossScenes(owner);
            return S_Instance;
        }
    }

    /// <summary>Whether the instance exists. Does not create it.</summary>
    public static bool HasInstance => S_Instance != null;

    public static T GetInstance() => Instance;

    public virtual void Destory()
    {
        if (S_Instance == null)
            throw new InvalidOperationException($"There is no {typeof(T).Name} to destroy.");
        Destroy(S_Instance.Owner);
        S_Instance = null;
    }

    /// <summary>A destroyed object stays in its scene until the frame ends.</summary>
    private static bool IsBeingDestroyed(T one)
    {
        if (one.IsDoomed)
            return true;
        for (SceneNode? at = one.Node; at != null; at = at.Parent)
            if (at.Owner.IsDoomed)
                return true;
        return false;
    }
}
