namespace Stage;

/// <summary>
/// A method call that waits for its time, and with a period above 0 again and again, at most once a frame.
/// </summary>
internal sealed class TimedCall(ScriptComponent owner, string method, double due, float period)
{
    private bool ended;

    public string Method => method;
    public bool IsOver => ended || owner == null;

    public void Cancel() => ended = true;

    public void Run(double now)
    {
        if (IsOver || now < due)
            return;
        ended = !(period > 0f);
        due = Math.Max(due + period, now); // a long frame leaves no calls owing
        owner.Guard(receiver => Messages.Call(receiver, method, null));
    }
}
