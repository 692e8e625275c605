namespace SampleServer;

/// <summary>One person in the town: a player's hero, or one of the townsfolk, who have no client.</summary>
public sealed class Hero(HeroState state, Connection? client)
{
    public HeroState State { get; set; } = state;
    public Connection? Client => client;
}
