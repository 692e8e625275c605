/*
 * Watches the main thread from a background thread. Each late frame raises a counter; once
 * StartThread has been called, the checker compares the counter with its last reading every three
 * seconds and logs an error if it stood still while the program is focused. Destroying the
 * component sets the event that ends the checker.
 */
namespace VQ.Manager;

/// <summary>Reports a main thread that draws no frame for three seconds while the program has the focus.</summary>
public sealed class VQ_StageThreadDetect : VQ_SingletonSceneObject<VQ_StageThreadDetect>
{
    private readonly Thread _MainThread = Thread.CurrentThread;
    private readonly int _CheckInterval = 3000;
    private readonly ManualResetEventSlim _IsApplicationQuit = new();
    private Thread? _CheckThread;
    private long _FrameIndex;
    private volatile bool _IsApplicationFocus = true;

    protected override void EachLateFrame() => Interlocked.Increment(ref _FrameIndex);

    protected override void WhenFocused(bool focused) => _IsApplicationFocus = focused;

    protected override void WhenDestroyed() => _IsApplicationQuit.Set();

    public void StartThread()
    {
        if (_CheckThread is not null)
            return;
        _CheckThread = new Thread(CheckThread) { Name = nameof(VQ_StageThreadDetect), IsBackground = true };
        _CheckThread.Start();
    }

    private void CheckThread()
    {
        long before = Interlocked.Read(ref _FrameIndex);
        // Wait serves as an interruptible sleep: it returns false after 3000 ms, but true as soon
        // as the event is set, which ends the loop without delay.
        while (!_IsApplicationQuit.Wait(_CheckInterval))
        {
            long frame = Interlocked.Read(ref _FrameIndex);
            if (frame == before && _IsApplicationFocus)
                VQ_LogManager.GetInstance().ErrorFormat("卡死 {0} . ", _MainThread.ThreadState);
            before = frame;
        }
    }
}
