using Stage.UI;

namespace Stage.UIEvents;

/// <summary>The base of all components of the UI.</summary>
public abstract class UIBehaviour : ScriptComponent, IRectListener
{
    /// <summary>The object's rectangle, or null if it has a plain node.</summary>
    public RectNode? RectNode => Node as RectNode;

    public virtual bool IsActive() => IsActiveAndEnabled;

    public bool IsGone() => this == null;

    /// <summary>
    /// False in a template, and in a clone whose fields are still being set in arbitrary order. Setters must not
    /// validate one field against another until this is true.
    /// </summary>
    protected bool IsInScene => Owner != null && Owner.Home is not null;

    /// <summary>The size or the pivot of the object's rectangle changed.</summary>
    protected virtual void WhenRectChanged() { }

    /// <summary>A canvas group on this object or above it changed.</summary>
    protected internal virtual void WhenCanvasGroupChanged() { }

    /// <summary>A canvas above was switched on or off.</summary>
    protected internal virtual void WhenCanvasChanged() { }

    void IRectListener.OnRectChanged()
    {
        if (IsActiveAndEnabled)
            Guard(WhenRectChanged);
    }
}
