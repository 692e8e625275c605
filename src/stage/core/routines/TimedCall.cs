namespace Stage;

/// <summary>A delayed method call. With a period above 0 it repeats, at most once a frame.</summary>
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
        due = Math.Max(due + period, now); // calls missed in a long frame are dropped
        owner.Guard(receiver => Messages.Call(receiver, method, null));
    }
}
