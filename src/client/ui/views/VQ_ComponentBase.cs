namespace VQ.UI;

/// <summary>Base of views, and of controls that schedule tasks of their own.</summary>
public abstract class VQ_ComponentBase : ScriptComponent
{
    protected VQ_Scheduler.Proxy? mScheduler;
    protected RectNode? mRectTransform;

    /// <summary>Remembers this component's tasks, so that they can end with it.</summary>
    public VQ_Scheduler.Proxy scheduler => mScheduler ??= new();

    public RectNode? rectTransform
    {
        get
        {
            if (mRectTransform == null)
                mRectTransform = Node as RectNode;
            return mRectTransform;
        }
    }

    /// <summary>Cancels the scheduled tasks. The next use of <see cref="scheduler"/> creates a new proxy.</summary>
    protected void EndTasks()
    {
        mScheduler?.Destroy();
        mScheduler = null;
    }
}
