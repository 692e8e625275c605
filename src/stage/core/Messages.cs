/*
 * Looks up a component's method by name through reflection and invokes it with at most one
 * argument. Send goes through all components of an object and logs what they throw, while Call
 * serves one component and lets the exception reach its caller. Both use Find, which caches hits
 * and misses by class and name.
 */
using System.Collections.Concurrent;
using System.Reflection;

namespace Stage;

/// <summary>Calls of component methods by name, public or not.</summary>
internal static class Messages
{
    private static readonly ConcurrentDictionary<(Type, string), MethodInfo?> Known = new();

    /// <summary>Every component of the object that has the method hears the message; none is one log line.</summary>
    public static bool Send(SceneObject target, string method, object? argument)
    {
        bool heard = false;
        // The copy allows a message to add or remove components.
        foreach (Component component in target.Components.ToArray())
        {
            if (component == null || Find(component.GetType(), method) is null) continue;
            heard = true;
            try { Call(component, method, argument); }
            catch (Exception error) { DebugLog.Exception(error, component); }
        }
        if (!heard) DebugLog.Warn($"No component of {target.Name} takes the message {method}.");
        return heard;
    }

    public static object? Call(Component component, string method, object? argument)
    {
        MethodInfo found = Find(component.GetType(), method) ?? throw new MissingMethodException(component.GetType().Name, method);
        // A method without parameters is called without the argument, which is dropped silently.
        try { return found.Invoke(component, found.GetParameters().Length == 0 ? null : [argument]); }
        catch (TargetInvocationException error) when (error.InnerException is { } inner)
        {
            // Reflection wraps what the method threw; this throws the inner exception with its own
            // stack trace, and the line after it only satisfies the compiler.
            System.Runtime.ExceptionServices.ExceptionDispatchInfo.Throw(inner);
            throw;
        }
    }

    private static MethodInfo? Find(Type type, string method) => Known.GetOrAdd((type, method), static key =>
    {
        // Climbs class by class because a lookup on the derived class leaves out private methods
        // of its bases. The nearest class with a match wins, and within it one parameter goes
        // before none.
        for (Type? at = key.Item1; at is not null && at != typeof(Component); at = at.BaseType)
        {
            var found = at.GetMethods(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
                .Where(m => m.Name == key.Item2 && m.GetParameters().Length <= 1).OrderByDescending(m => m.GetParameters().Length).FirstOrDefault();
            if (found is not null) return found;
        }
        return null;
    });
}
