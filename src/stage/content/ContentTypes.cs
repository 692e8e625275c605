using System.Collections.Concurrent;

namespace Stage.Content;

/// <summary>Finds the program's components and assets by the name their class has in C#.</summary>
public static class ContentTypes
{
    private static readonly ConcurrentDictionary<string, Type[]> Known = new();

    static ContentTypes() => AppDomain.CurrentDomain.AssemblyLoad += (_, _) => Known.Clear();

    /// <summary>The class, by its bare name or with its namespace; none when no loaded assembly has it.</summary>
    /// <exception cref="ContentException">Several classes share the bare name.</exception>
    public static Type? Find(string name)
    {
        Type[] found = Known.GetOrAdd(name, static name => [.. AppDomain.CurrentDomain.GetAssemblies()
            .Where(a => !a.IsDynamic && (a == typeof(StageObject).Assembly || a.GetReferencedAssemblies().Any(r => r.Name == "Stage")))
            .SelectMany(a => a.GetTypes())
            .Where(t => (t.Name == name || t.FullName == name) && t.IsAssignableTo(typeof(StageObject)))]);
        if (found.Length < 2) return found.FirstOrDefault();
        return Array.Find(found, t => t.FullName == name)
            ?? throw new ContentException($"\"{name}\" may be {string.Join(" or ", found.Select(t => t.FullName))}: write the namespace too.");
    }
}
