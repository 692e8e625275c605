namespace Stage.UI;

/// <summary>A component that hears when the size of its rectangle changed.</summary>
public interface IRectListener
{
    void OnRectChanged();
}
