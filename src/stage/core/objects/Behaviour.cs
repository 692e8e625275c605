namespace Stage;

/// <summary>A component that can be disabled independently of its object.</summary>
public abstract class Behaviour : Component
{
    private bool enabled = true;

    public bool Enabled
    {
        get => enabled;
        set
        {
            enabled = value;
            if (Owner != null)
                Refresh();
        }
    }

    public bool IsActiveAndEnabled => TakesPart;

    private protected override bool WantsOn => enabled;
}
