namespace VQ.AB;

/// <summary>Finds archives that depend on each other, which none of them can outlive.</summary>
internal static class DependencyCycle
{
    /// <summary>Returns the members of the cycle that this one is in, itself included, or none.</summary>
    public static HashSet<T> Of<T>(T member, Func<T, IEnumerable<T>> dependencies)
    {
        HashSet<T> needed = Reach(dependencies(member), dependencies);
        if (!needed.Contains(member))
            return [];
        ILookup<T, T> users = needed
            .SelectMany(dependencies, (user, dependency) => (user, dependency))
            .ToLookup(pair => pair.dependency, pair => pair.user);
        return Reach([member], dependency => users[dependency]);
    }

    private static HashSet<T> Reach<T>(IEnumerable<T> start, Func<T, IEnumerable<T>> next)
    {
        HashSet<T> reached = [.. start];
        for (Stack<T> open = new(reached); open.TryPop(out T? from); )
            foreach (T found in next(from))
                if (reached.Add(found))
                    open.Push(found);
        return reached;
    }
}
