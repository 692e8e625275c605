using System.Text.Json.Nodes;

namespace SampleServer;

/// <summary>Who is in the town, where they stand, and what is told to whom. Positions are metres on the ground.</summary>
public sealed class Town
{
    /// <summary>Half the side of the square in which people can walk.</summary>
    public const float Reach = 24f;

    private static readonly string[] Names = ["Mira", "Tolan", "Wenna", "Oskar", "Yuni", "Brandt"];
    private readonly Lock gate = new();
    private readonly Dictionary<int, Hero> heroes = [];
    private readonly Random random = new(7);
    private int lastId;

    public Town()
    {
        foreach (string name in Names) Enter(name, null);
    }

    /// <summary>A hero of a player, or one that the server walks.</summary>
    public Hero Enter(string name, Action<ushort, JsonNode>? tell)
    {
        lock (gate)
        {
            Hero hero = new(++lastId, name, Spot(), Spot(), tell);
            heroes[hero.Id] = hero;
            if (tell is not null) Tell(Messages.Entered, hero.Describe(), except: hero);
            return hero;
        }
    }

    public void Leave(Hero hero)
    {
        lock (gate)
            if (heroes.Remove(hero.Id)) Tell(Messages.Left, new JsonObject { ["id"] = hero.Id });
    }

    public JsonArray Others(Hero than) { lock (gate) return new([.. heroes.Values.Where(h => h != than).Select(h => h.Describe())]); }

    public void Walk(Hero hero, float x, float z)
    {
        lock (gate)
        {
            hero.X = Math.Clamp(x, -Reach, Reach);
            hero.Z = Math.Clamp(z, -Reach, Reach);
            Tell(Messages.Walked, hero.Describe(), except: hero);
        }
    }

    public void Say(Hero hero, string text)
    {
        lock (gate) Tell(Messages.Said, new JsonObject { ["id"] = hero.Id, ["name"] = hero.Name, ["text"] = text.Length > 200 ? text[..200] : text });
    }

    /// <summary>Walks the server's own heroes a step further, and lets one of them speak now and then.</summary>
    public void Live(float seconds)
    {
        lock (gate)
            foreach (Hero hero in heroes.Values.Where(h => h.Tell is null))
            {
                if (!hero.StepTowardsGoal(seconds)) hero.Goal = Spot();
                Tell(Messages.Walked, hero.Describe());
                if (random.Next(400) == 0) Say(hero, Sayings[random.Next(Sayings.Length)]);
            }
    }

    private static readonly string[] Sayings = ["Fine weather today.", "Has anyone seen my cat?", "The baker has fresh bread.", "Welcome to town!"];

    private (float X, float Z) Spot() => ((random.NextSingle() * 2 - 1) * Reach * 0.7f, (random.NextSingle() * 2 - 1) * Reach * 0.7f);

    private void Tell(ushort number, JsonNode what, Hero? except = null)
    {
        foreach (Hero hero in heroes.Values) if (hero != except) hero.Tell?.Invoke(number, what);
    }
}

/// <summary>One person in the town.</summary>
public sealed class Hero(int id, string name, (float X, float Z) at, (float X, float Z) goal, Action<ushort, JsonNode>? tell)
{
    private const float Speed = 1.6f;

    public int Id => id;
    public string Name => name;
    public Action<ushort, JsonNode>? Tell => tell;
    public float X { get; set; } = at.X;
    public float Z { get; set; } = at.Z;
    public (float X, float Z) Goal { get; set; } = goal;

    public JsonObject Describe() => new() { ["id"] = Id, ["name"] = Name, ["x"] = MathF.Round(X, 2), ["z"] = MathF.Round(Z, 2) };

    /// <summary>False when the goal is reached.</summary>
    public bool StepTowardsGoal(float seconds)
    {
        float dx = Goal.X - X, dz = Goal.Z - Z, left = MathF.Sqrt(dx * dx + dz * dz), step = Speed * seconds;
        if (left <= step) return false;
        X += dx / left * step;
        Z += dz / left * step;
        return true;
    }
}
