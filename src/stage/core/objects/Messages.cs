/*
 * Invokes methods on components by name through reflection. Send picks the components that have
 * the method and runs Call on each inside the component's Guard, so an exception is logged and the
 * remaining receivers still get the message. Call can also be used directly, and then a missing
 * method or an exception reaches the caller. Both look methods up through Find, which shares one
 * cache.
 */
using System.Collections.Concurrent;
using System.Globalization;
using System.Reflection;

namespace Stage;

/// <summary>Calls of component methods by name, public or not.</summary>
internal static class Messages
{
    [PerProcess]
    private static readonly ConcurrentDictionary<(Type, string), MethodInfo?> Known = new();

    /// <summary>Calls the method on every component that has it, and logs a warning if none does.</summary>
    public static void Send(SceneObject target, Component[] components, string method, object? argument)
    {
        bool heard = false;
        foreach (Component component in components)
        {
            if (component == null || Find(component.GetType(), method) is null)
                continue;
            // Set before the call, so a receiver that throws still counts as having taken the
            // message.
            heard = true;
            component.Guard(receiver => Call(receiver, method, argument));
        }
        if (!heard)
            DebugLog.Warn($"No component of {target.Name} takes the message {method}.");
    }

    public static object? Call(StageObject target, string method, object? argument)
    {
        MethodInfo found =
            Find(target.GetType(), method) ?? throw new MissingMethodException(target.GetType().Name, method);
        // A method without parameters drops the argument. For a primitive parameter a double is
        // converted with rounding to even, so 2.5 reaches an int as 2; a value out of range
        // throws.
        object?[]? arguments = found.GetParameters() is [var parameter]
            ? [ConvertArgument(argument, parameter.ParameterType)]
            : null;
        // The flag lets the method's own exception through instead of a TargetInvocationException.
        return found.Invoke(target, BindingFlags.DoNotWrapExceptions, null, arguments, null);
    }

    /// <summary>Converts a script's number, which is always a double, to the parameter's type.</summary>
    private static object? ConvertArgument(object? argument, Type type) =>
        argument is double && type.IsPrimitive
            ? Convert.ChangeType(argument, type, CultureInfo.InvariantCulture)
            : argument;

    private static MethodInfo? Find(Type type, string method) =>
        Known.GetOrAdd(
            (type, method),
            static key =>
            {
                // Climbs class by class because reflection does not return a base class's private
                // methods for a derived type. The nearest class wins, and within it a
                // one-parameter overload beats a parameterless one.
                for (
                    Type? at = key.Item1;
                    at is not null && at != typeof(Component) && at != typeof(StageObject);
                    at = at.BaseType
                )
                {
                    var found = at.GetMethods(
                            BindingFlags.Instance
                                | BindingFlags.Public
                                | BindingFlags.NonPublic
                                | BindingFlags.DeclaredOnly
                        )
                        .Where(m => m.Name == key.Item2 && m.GetParameters().Length <= 1)
                        .OrderByDescending(m => m.GetParameters().Length)
                        .FirstOrDefault();
                    if (found is not null)
                        return found;
                }
                // Misses are cached too.
                return null;
            }
        );
}
