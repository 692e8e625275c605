using VQ.Manager;

namespace VQ.UI;

/// <summary>
/// A screen that stands between two steps of the start. It is made from the packaged template of its class's name.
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
        // On the root it is only asked for its template.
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
