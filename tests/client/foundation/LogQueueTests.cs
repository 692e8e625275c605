/*
 * Checks the queued log and the tagged debug log. Entries given to VQ_LogManager wait until
 * VQ_LogOutput has been started with Run and frames pass, whereas VQDebug lines reach the log
 * without either.
 */
using Stage;
using VQ.Manager;

namespace Client.Tests;

public sealed class LogQueueTests : HostTest
{
    [Fact]
    public void Ten_entries_a_frame_reach_the_log_in_order()
    {
        VQ_LogManager log = VQ_LogManager.GetInstance();
        for (int i = 0; i < 25; i++)
            log.InfoFormat("entry {0}", i);
        // The 25 entries are queued before output starts. At most ten leave per frame, hence 10,
        // 20 and then the remaining 5.
        VQ_LogOutput.GetInstance().Run();
        foreach (int after in new[] { 10, 20, 25 })
        {
            Frames(1);
            Assert.Equal(after, Log.Count);
        }
        Assert.Equal(Enumerable.Range(0, 25).Select(i => $"entry {i}"), Log.Select(line => line.Text));
    }

    [Fact]
    public void A_format_that_does_not_fit_is_written_with_its_arguments()
    {
        // The format wants two arguments and gets one. The raw format is logged with the argument
        // in brackets, and the entry behind it still comes through.
        VQ_LogManager.GetInstance().ErrorFormat("{0} {1}", "alone");
        VQ_LogManager.GetInstance().Info("next");
        VQ_LogOutput.GetInstance().Run();
        Frames(1);
        Assert.Equal([(LogKind.Error, "{0} {1} [alone]"), (LogKind.Log, "next")], Log);
    }

    [Fact]
    public void Tagged_lines_show_only_while_switched_on()
    {
        VQDebug.Log(this, "unseen");
        VQDebug.SetEnable(true);
        VQDebug.ErrFormat(this, "{0}!", 1);
        // Without a sender the tag falls back to VQLogger.
        VQDebug.ExcName(null, "why", new IOException("no"));
        VQDebug.SetEnable(false);
        Assert.Equal(
            [
                (LogKind.Log, "VQLogger: SetEnable => True"),
                (LogKind.Error, "LogQueueTests: 1!"),
                (LogKind.Error, "VQLogger Exception: why=>\nSystem.IO.IOException: no"),
                (LogKind.Log, "VQLogger: SetEnable => False"),
            ],
            Log
        );
    }
}
