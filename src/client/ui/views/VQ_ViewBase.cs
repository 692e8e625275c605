namespace VQ.UI;

/// <summary>Marks a C# view that belongs in the layer in front of all normal views.</summary>
public interface IForward;

/// <summary>
/// The base class of all views, with empty virtual hooks for the view's life cycle and its registered controls. Lua
/// views forward each hook to the script function of the same name.
/// </summary>
public abstract partial class VQ_ViewBase : VQ_ComponentBase
{
    private static readonly Color Green = new(0.49f, 0.89f, 0.36f);
    private static readonly Color Red = new(1f, 0.35f, 0.35f);

    [PerHost]
    public static Color COLOR_GREEN { get; set; } = Green;

    [PerHost]
    public static Color COLOR_RED { get; set; } = Red;

    public virtual void OnCreated() { }

    public virtual void OnStarted() { }

    public virtual void OnOpened() { }

    public virtual void OnClosed() { }

    public virtual void OnShow() { }

    public virtual void OnActiveChanged(bool result) { }

    /// <summary>Returns the template of a C# view.</summary>
    public virtual SceneObject? GetViewPrefab() => null;

    /// <summary>The name by which an open view is found.</summary>
    public virtual string? GetViewPrefabName() => null;

    protected override void WhenCreated() => OnCreated();

    protected override void WhenStarted() => OnStarted();

    protected override void WhenEnabled() => OnActiveChanged(true);

    protected override void WhenDisabled() => OnActiveChanged(false);

    public static void InternalOpened(VQ_ViewBase view) => view.OnOpened();

    /// <summary>Calls the close hook and cancels the view's scheduled tasks.</summary>
    public static void InternalClosed(VQ_ViewBase view)
    {
        view.OnClosed();
        view.EndTasks();
    }
}
