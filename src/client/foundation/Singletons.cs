/// <summary>A component that is its class's one instance from its creation to its destruction.</summary>
public abstract class SingletonComponent<T> : ScriptComponent where T : SingletonComponent<T>
{
    private static T? instance;

    public static T Instance
    {
        get
        {
            if (instance != null) return instance;
            string objectName = typeof(T).Name + "(Singleton)";
            SceneObject? owner = SceneObject.Find(objectName);
            if (owner == null) owner = new SceneObject(objectName);
            instance = owner.AddComponent<T>();
            KeepAcrossScenes(owner);
            return instance;
        }
    }

    protected override void WhenCreated()
    {
        if (instance == null) instance = (T)this;
    }

    protected override void WhenDestroyed() => instance = null;
}

/// <summary>A plain object of which there is one, made on first use.</summary>
public abstract class Singleton<T> where T : Singleton<T>, new()
{
    private static readonly Lazy<T> instance = new(() => new T());

    public static T Instance => instance.Value;
}

/// <summary>A component that shows some data, and starts over when it gets other data.</summary>
public abstract class HostBase<T> : ScriptComponent
{
    private T? data;

    public T? Data
    {
        get => data;
        set
        {
            data = value;
            ResetData();
        }
    }

    protected virtual void ResetData() => DebugLog.Info("Reset");
}
