/// <summary>A component that is its class's singleton instance from its creation to its destruction.</summary>
public abstract partial class SingletonComponent<T> : ScriptComponent
    where T : SingletonComponent<T>
{
    [PerHost]
    private static T? instance;

    public static T Instance
    {
        get
        {
            if (instance != null)
                return instance;
            // For a class Foo this gives "Foo(Singleton)"; an object already bearing that name
            // gets the component, and no new object is made.
            string objectName = typeof(T).Name + "(Singleton)";
            SceneObject? owner = SceneObject.Find(objectName);
            if (owner == null)
                owner = new SceneObject(objectName);
            instance = owner.AddComponent<T>();
            KeepAcrossScenes(owner);
            return instance;
        }
    }

    protected override void WhenCreated()
    {
        // A component that was placed in a scene registers itself, so Instance need not create
        // one. A later copy does not replace the first.
        if (instance == null)
            instance = (T)this;
    }

    protected override void WhenDestroyed() => instance = null;
}
