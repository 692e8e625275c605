namespace Stage;

/// <summary>Raises events so that a listener that fails is logged and does not stop the others.</summary>
internal static class Listeners
{
    public static void Tell(Action? listeners) => Tell(listeners, static listener => listener());

    public static void Tell<T>(T? listeners, Action<T> call)
        where T : Delegate => Tell(listeners, call, static (listener, call) => call(listener));

    /// <summary>For what happens in every frame: with the news handed through, the call needs no closure.</summary>
    public static void Tell<T, TNews>(T? listeners, TNews news, Action<T, TNews> call)
        where T : Delegate
    {
        foreach (T listener in Delegate.EnumerateInvocationList(listeners))
            try
            {
                call(listener, news);
            }
            catch (Exception error)
            {
                DebugLog.Exception(error);
            }
    }
}
