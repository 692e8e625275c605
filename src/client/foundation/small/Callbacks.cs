namespace VQ.Base;

internal static class Callbacks
{
    /// <summary>
    /// Empties the slot and then calls what it held, so that the callback may store its successor there.
    /// </summary>
    public static void CallOnce(ref Action? slot)
    {
        Action? callback = slot;
        slot = null;
        callback?.Invoke();
    }
}
