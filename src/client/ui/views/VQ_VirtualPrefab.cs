namespace VQ.UI;

/// <summary>A placeholder that instantiates an effect when its view is created.</summary>
public class VQ_VirtualPrefab : ScriptComponent
{
    public SceneObject? prefab;

    /// <summary>Authored only so that a copy of a live object knows the effect that was copied with it.</summary>
    [Authored]
    private SceneObject? child = null;
    private ParticleSystem[] particles = [];

    protected override void WhenCreated()
    {
        DestroyChild();
        if (prefab == null)
            return;
        child = Instantiate(prefab, Node.Position, Node.Rotation, Node);
        particles = GetComponentsInChildren<ParticleSystem>();
    }

    protected override void WhenDestroyed() => DestroyChild();

    public void Play()
    {
        foreach (ParticleSystem one in particles)
            if (one != null)
                one.Play();
    }

    public void Stop()
    {
        foreach (ParticleSystem one in particles)
            if (one != null)
                one.Stop();
    }

    /// <summary>Reactivates the object, which restarts effects that play on activation.</summary>
    public void ActivePlay()
    {
        ActiveStop();
        Owner.SetActive(true);
    }

    public void ActiveStop()
    {
        if (Owner.ActiveInHierarchy)
            Owner.SetActive(false);
    }

    public void DestroyChild()
    {
        Destroy(child);
        child = null;
    }
}
