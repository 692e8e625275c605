/*
 * Keeps the shared state of the town and spreads each change. The connection tasks of GameServer
 * and its timer call in at the same time, so the lock guards heroes and their states. A change
 * replaces a hero's State and then calls Tell, which queues the message for the other clients.
 * Since Connection.Send does not wait, the lock is never held for a slow network.
 */
using System.Globalization;

namespace SampleServer;

/// <summary>Who is in the town, where they stand, and which messages go to whom.</summary>
public sealed class Town
{
    /// <summary>Seconds between two steps of the townsfolk.</summary>
    public const float Tick = 0.2f;

    /// <summary>How far from the well one can walk.</summary>
    private const float Reach = 140f;
    private const int LongestName = 16;
    private const int LongestText = 120;
    private const int LongestAttire = 200;
    private const int TicksBetweenPhrases = 60;

    private static readonly Spot Gate = new(0f, -7.5f);
    private static readonly string[] Names = ["Mira", "Tolan", "Wenna", "Oskar", "Yuni"];
    private static readonly string[] Phrases = ["Weather", "Cat", "Bread", "Mill", "Apples"];

    /// <summary>
    /// One thread may take it again while holding it, as Live does through Walk and Enter through
    /// FreePlace and Players.
    /// </summary>
    private readonly Lock gate = new();
    private readonly List<Hero> heroes = [];
    private readonly Dictionary<Hero, Stroll> townsfolk = [];
    private readonly Random random = new(7);
    private int lastId;
    private int ticks;

    public Town()
    {
        // The townsfolk come first and stay, so the indexes 0 to 4 in heroes are theirs, which
        // Enter and Live rely on. They get the ids 1 to 5, also as Look; players start at 6 with
        // Look 0.
        foreach (string name in Names)
        {
            Stroll stroll = new(++lastId);
            heroes.Add(new(new(lastId, name, lastId, stroll.Start), null));
            townsfolk.Add(heroes[^1], stroll);
        }
    }

    public HeroState[] Players
    {
        get
        {
            lock (gate)
                return [.. heroes.Except(townsfolk.Keys).Select(hero => hero.State)];
        }
    }

    /// <summary>The first message that a newcomer gets is the list of who is there.</summary>
    public Hero Enter(Login login, Connection client)
    {
        lock (gate)
        {
            // A name that is blank or longer than 16 is replaced, not cut.
            string name = OnOneLine(login.Name).Trim() is { Length: > 0 and <= LongestName } given ? given : "Guest";
            Hero hero = new(new(++lastId, name, 0, Inside(login.At ?? FreePlace()), Fitting(login.Attire)), client);
            // Sent before the hero joins the list, so Others leaves out the newcomer, and inside
            // the lock, so no other message can overtake it.
            client.Send(
                Message.Login,
                new Welcome(hero.State, [.. heroes.Select(other => other.State)], Announcement.Current)
            );
            Tell(Message.Entered, hero.State);
            heroes.Add(hero);
            // A client that gives its old place is reconnecting and is not greeted again.
            if (login.At is null)
                SayPhrase(heroes[0], "Welcome");
            return hero;
        }
    }

    public void Leave(Hero hero)
    {
        // Remove succeeds once, so the others hear of a departure once.
        lock (gate)
            if (heroes.Remove(hero))
                Tell(Message.Left, hero.State);
    }

    public void Walk(Hero hero, Spot to)
    {
        lock (gate)
        {
            hero.State = hero.State with { At = Inside(to) };
            Tell(Message.Walked, hero.State, except: hero);
        }
    }

    public void Dress(Hero hero, string? attire)
    {
        lock (gate)
        {
            hero.State = hero.State with { Attire = Fitting(attire) };
            Tell(Message.Dressed, hero.State, except: hero);
        }
    }

    public void Act(Hero hero, Deed deed)
    {
        // JSON cannot carry an infinite or NaN number, so such a facing would fail on sending.
        if (deed.Move.Length > LongestName || !float.IsFinite(deed.Facing))
            return;
        lock (gate)
        {
            hero.State = hero.State with { At = Inside(deed.At) };
            // The id and place come from the server's state, not from what the client sent.
            Tell(Message.Acted, deed with { Id = hero.State.Id, At = hero.State.At }, except: hero);
        }
    }

    public void Beat(Hero hero, Victory victory)
    {
        lock (gate)
            Tell(Message.Beaten, victory with { Id = hero.State.Id }, except: hero);
    }

    public void Say(Hero hero, string text)
    {
        // Counts whole runes, so the cut cannot split a surrogate pair. The speaker gets the
        // message too.
        string cut = string.Concat(OnOneLine(text).EnumerateRunes().Take(LongestText));
        lock (gate)
            Tell(Message.Said, new Words(hero.State.Id, hero.State.Name, Text: cut));
    }

    /// <summary>One tick: the townsfolk walk on, and now and then one of them speaks.</summary>
    public void Live()
    {
        lock (gate)
        {
            foreach (var (hero, stroll) in townsfolk)
                if (stroll.Step(hero.State.At, Tick) is var to && to != hero.State.At)
                    Walk(hero, to);
            // Every 60 ticks of 0.2 seconds, so every 12 seconds. Tick 60 gives index 1, "Cat";
            // tick 300 wraps to 0, "Weather".
            if (++ticks % TicksBetweenPhrases == 0)
                SayPhrase(heroes[random.Next(townsfolk.Count)], Phrases[ticks / TicksBetweenPhrases % Phrases.Length]);
        }
    }

    /// <summary>A place at the gate where no other player stands.</summary>
    private Spot FreePlace()
    {
        Spot place = Gate;
        // Tries places one metre apart along X. With one player exactly at the gate, the second
        // gets X = 1. Townsfolk do not count.
        while (Players.Any(player => float.Hypot(player.At.X - place.X, player.At.Z - place.Z) < 0.9f))
            place = place with { X = place.X + 1f };
        return place;
    }

    private void SayPhrase(Hero hero, string phrase) =>
        Tell(Message.Said, new Words(hero.State.Id, hero.State.Name, Phrase: phrase));

    /// <summary>
    /// Replaces control characters and breaks of lines and paragraphs, with which one player could write a line that
    /// seems to come from another.
    /// </summary>
    private static string OnOneLine(string text) =>
        string.Concat(
            text.Select(letter =>
                char.GetUnicodeCategory(letter)
                    is UnicodeCategory.Control
                        or UnicodeCategory.LineSeparator
                        or UnicodeCategory.ParagraphSeparator
                    ? ' '
                    : letter
            )
        );

    /// <summary>
    /// Too long a text becomes empty rather than cut, as half of it might mean nothing to a client.
    /// </summary>
    private static string Fitting(string? attire) => attire is { Length: <= LongestAttire } ? attire : "";

    private static Spot Inside(Spot spot)
    {
        float distance = float.Hypot(spot.X, spot.Z);
        // Catches NaN and infinity, also when the distance of huge coordinates overflows.
        if (!float.IsFinite(distance))
            return Gate;
        // Pulls a far spot back along its line to the well: (210, 280) is 350 away and becomes
        // (84, 112), which is 140 away.
        return distance <= Reach ? spot : new(spot.X * Reach / distance, spot.Z * Reach / distance);
    }

    /// <summary>
    /// Call it only with the lock held. A Send that drops its client leaves heroes unchanged; the
    /// hero goes later, when GameServer calls Leave.
    /// </summary>
    private void Tell(Message message, object what, Hero? except = null)
    {
        foreach (Hero hero in heroes)
            if (hero != except)
                hero.Client?.Send(message, what);
    }
}
