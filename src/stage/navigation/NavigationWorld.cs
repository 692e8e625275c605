namespace Stage.Navigation;

/// <summary>Moves navigation agents, after tweens and before timelines.</summary>
internal sealed class NavigationWorld
{
    internal void Run() { }
}
