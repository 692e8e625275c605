namespace Stage.Timelines;

/// <summary>Advances the playing timelines, just before animation.</summary>
internal sealed class TimelineWorld
{
    private readonly List<Director> directors = [];

    public void Add(Director director)
    {
        if (!directors.Exists(other => ReferenceEquals(other, director)))
            directors.Add(director);
    }

    internal void Run()
    {
        // A director that a notice starts waits for the next frame, so a chain of restarts cannot hang this one.
        int count = directors.Count;
        for (int i = 0; i < count; i++)
            directors[i].Advance(Time.Delta);
        directors.RemoveAll(static director => director.State == DirectorState.Paused);
    }
}
