using VQ.Manager;

namespace VQ.UI;

/// <summary>
/// A screen shown between two start-up steps. It is created from the packaged template named after its class.
/// </summary>
public abstract class BootScreen : VQ_ViewBase, IForward
{
    private Action? endAct;

    public override SceneObject? GetViewPrefab() => PackagedResources.Load<SceneObject>(GetType().Name);

    /// <summary>Runs once, when the screen is left.</summary>
    public void SetEndEvent(Action? e) => endAct = e;

    public override void OnCreated()
    {
        base.OnCreated();
        // An instance on the root is temporary and exists only to supply its template.
        if (Owner != VQ_ViewManager.root)
            SetUp();
    }

    protected abstract void SetUp();

    public virtual void Exit()
    {
        Action? end = endAct;
        endAct = null;
        end?.Invoke();
        VQ_ViewManager.Close(this, false);
    }
}
