using System.Collections.Concurrent;
using System.Reflection;

namespace Stage.Content;

/// <summary>Finds the program's components and assets by the name their class has in C#.</summary>
public static class ContentTypes
{
    [PerProcess]
    private static readonly ConcurrentDictionary<Assembly, Type[]> OfAssembly = new();

    [PerProcess]
    private static int assemblyLoads;

    [PerProcess]
    private static Index? known;

    private sealed record Index(int AssemblyLoads, Assembly[] Assemblies, ILookup<string, Type> ByName)
    {
        public ConcurrentDictionary<Type, Type[]> RecordClasses { get; } = new();
    }

    static ContentTypes() => AppDomain.CurrentDomain.AssemblyLoad += (_, _) => Interlocked.Increment(ref assemblyLoads);

    /// <summary>The stage and the loaded assemblies that build on it.</summary>
    public static IEnumerable<Assembly> Assemblies =>
        AppDomain.CurrentDomain.GetAssemblies().Where(assembly => ClassesOf(assembly).Length > 0);

    public static IEnumerable<string> ComponentNames =>
        Assemblies
            .SelectMany(ClassesOf)
            .Where(type => type.IsAssignableTo(typeof(Component)) && !type.IsAbstract)
            .Select(type => type.Name);

    /// <summary>Finds a class by its simple or full name. Returns null if no loaded assembly has it.</summary>
    /// <exception cref="ContentException">Several classes share the bare name.</exception>
    public static Type? Find(string name)
    {
        Type[] found = [.. Current().ByName[name]];
        if (found.Length < 2)
            return found.FirstOrDefault();
        return Array.Find(found, type => type.FullName == name)
            ?? throw new ContentException(
                $"\"{name}\" may be {string.Join(" or ", found.Select(type => type.FullName))}: write the namespace too."
            );
    }

    /// <summary>The record classes that content can put into a field of this type: itself and its subclasses.</summary>
    public static Type[] RecordClasses(Type fieldType) =>
        Current()
            .RecordClasses.GetOrAdd(
                fieldType,
                static type =>
                    [
                        .. Assemblies
                            .Append(type.Assembly)
                            .Distinct()
                            .SelectMany(assembly => assembly.GetTypes())
                            .Where(found =>
                                found.IsAssignableTo(type) && !found.IsAbstract && !found.ContainsGenericParameters
                            )
                            .OrderBy(found => found.Name, StringComparer.Ordinal),
                    ]
            );

    private static Index Current()
    {
        int loads = Volatile.Read(ref assemblyLoads);
        if (known is { } index && index.AssemblyLoads == loads)
            return index;
        lock (OfAssembly)
            return known = Renew(loads);
    }

    private static Index Renew(int loads)
    {
        Assembly[] assemblies = [.. Assemblies];
        // Most assemblies that are loaded later belong to the runtime, and have no classes for content.
        if (known is { } older && older.Assemblies.SequenceEqual(assemblies))
            return older with { AssemblyLoads = loads };
        var names =
            from type in assemblies.SelectMany(ClassesOf)
            from name in new[] { type.Name, type.FullName! }.Distinct()
            select (name, type);
        return new(loads, assemblies, names.ToLookup(named => named.name, named => named.type));
    }

    private static Type[] ClassesOf(Assembly assembly) =>
        assembly.IsDynamic
            ? []
            : OfAssembly.GetOrAdd(
                assembly,
                static assembly =>
                    assembly == typeof(StageObject).Assembly
                    || assembly.GetReferencedAssemblies().Any(used => used.Name == "Stage")
                        ? Array.FindAll(assembly.GetTypes(), type => type.IsAssignableTo(typeof(StageObject)))
                        : []
            );
}
