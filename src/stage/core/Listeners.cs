namespace Stage;

/// <summary>Raises events so that a listener that fails is logged and does not stop the others.</summary>
internal static class Listeners
{
    public static void Raise(Action? listeners) => Raise(listeners, static listener => listener());

    public static void Raise<T>(T? listeners, Action<T> call)
        where T : Delegate => Raise(listeners, call, static (listener, call) => call(listener));

    /// <summary>Passes a state argument through to the call, so that per-frame events allocate no closure.</summary>
    public static void Raise<T, TState>(T? listeners, TState state, Action<T, TState> call)
        where T : Delegate
    {
        foreach (T listener in Delegate.EnumerateInvocationList(listeners))
            try
            {
                call(listener, state);
            }
            catch (Exception error)
            {
                DebugLog.Exception(error);
            }
    }
}
