namespace Stage.Timelines;

/// <summary>Advances the playing timelines, just before animation.</summary>
internal sealed class TimelineWorld
{
    internal void Run() { }
}
