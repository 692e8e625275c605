using System.Collections.Concurrent;

namespace Stage;

/// <summary>
/// Answers of the Java side on their way to scene objects. None arrives in the frame in which it was sent: a click's
/// handler runs before the main-thread queue, and must not hear its answer sooner than any other caller.
/// </summary>
internal sealed class JavaMessages(StageHost host)
{
    private readonly record struct Message(int Frame, string ObjectName, string Method, string? Text);

    private readonly ConcurrentQueue<Message> waiting = new();

    public void Send(string objectName, string method, string? text)
    {
        waiting.Enqueue(new(host.Clock.FrameCount, objectName, method, text));
        host.Queue.Post(DeliverOldest);
    }

    /// <summary>One of these is queued for every message that waits.</summary>
    private void DeliverOldest()
    {
        if (waiting.TryPeek(out Message message) && message.Frame == host.Clock.FrameCount)
        {
            host.Queue.Post(DeliverOldest);
            return;
        }
        waiting.TryDequeue(out message);
        SceneObject? target = SceneObject.Find(message.ObjectName);
        if (target != null)
            target.SendMessage(message.Method, message.Text);
        else
            DebugLog.Warn($"No object {message.ObjectName} for the message {message.Method}.");
    }
}
