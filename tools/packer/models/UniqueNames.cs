namespace Packer;

/// <summary>Makes the names in a model usable in paths and unique, without regard to letter case.</summary>
internal sealed class UniqueNames
{
    private readonly HashSet<string> taken = new(StringComparer.OrdinalIgnoreCase);

    public string Take(string? wanted, string fallback)
    {
        string name = string.IsNullOrWhiteSpace(wanted) ? fallback : wanted.Replace('/', '_').Replace('\\', '_');
        string unique = name;
        for (int number = 2; !taken.Add(unique); number++)
            unique = $"{name}_{number}";
        return unique;
    }
}
