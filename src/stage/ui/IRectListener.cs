namespace Stage.UI;

/// <summary>A component that is notified when the size of its rectangle changes.</summary>
public interface IRectListener
{
    void OnRectChanged();
}
