namespace SampleServer;

/// <summary>
/// Numbers of the game's messages, as scripts/Logic/Network.lua has them. Payloads are JSON; a reply carries its
/// request's number.
/// </summary>
public enum Message : ushort
{
    Login = 100,
    Walk = 101,
    Say = 102,
    Dress = 103,
    Act = 104,
    Beat = 105,
    Entered = 200,
    Left = 201,
    Walked = 202,
    Said = 203,
    Dressed = 204,
    Acted = 205,
    Beaten = 206,
}

/// <summary>Metres on the ground, from the well.</summary>
public readonly record struct Spot(float X, float Z);

/// <param name="Token">What the account SDK gave the client.</param>
/// <param name="At">Where a hero stood whose connection broke.</param>
public sealed record Login(string Name, string Token, Spot? At = null, string? Attire = null);

/// <param name="Look">Which of the townsfolk this is, or 0 for a player.</param>
/// <param name="Attire">A player's face, clothes and weapon, as a text that only the clients read.</param>
public sealed record HeroState(int Id, string Name, int Look, Spot At, string Attire = "");

/// <summary>The reply to a login.</summary>
public sealed record Welcome(HeroState You, HeroState[] Others, Announcement Announcement);

/// <summary>What a player wrote; or a phrase of the townsfolk, which each client shows in its own language.</summary>
public sealed record Words(int Id = 0, string Name = "", string? Text = null, string? Phrase = null);

/// <summary>A move that a hero begins. The server passes it on, and each client plays it.</summary>
/// <param name="Move">A name in scripts/Data/Moves.lua.</param>
/// <param name="Facing">Degrees clockwise from the north.</param>
/// <param name="Target">The monster that it is aimed at, or -1.</param>
public sealed record Deed(string Move, Spot At, float Facing, int Target, int Id = 0);

/// <summary>A player's hero has beaten a monster, which falls for all who fight it.</summary>
public sealed record Victory(int Monster, int Id = 0);
