namespace Stage.Animation;

/// <summary>What advances the nodes of a playing <see cref="ClipGraph"/>.</summary>
public enum GraphClock
{
    /// <summary>Each update of the animator advances them, scaled by the animator's speed.</summary>
    GameTime,

    /// <summary>The owner sets their times and weights; the animator still writes the result in every frame.</summary>
    Manual,
}
