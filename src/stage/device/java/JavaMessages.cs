using System.Collections.Concurrent;

namespace Stage;

/// <summary>
/// Delivers messages from Java to scene objects, never in the frame in which they were sent. Click handlers run before
/// the main-thread queue, and would otherwise get their answers a frame sooner than other callers.
/// </summary>
internal sealed class JavaMessages(StageHost host)
{
    private readonly record struct Message(int Frame, string ObjectName, string Method, string Text);

    private readonly ConcurrentQueue<Message> waiting = new();

    public void Send(string objectName, string method, string? text)
    {
        waiting.Enqueue(new(host.Clock.FrameCount, objectName, method, text ?? ""));
        host.Queue.Post(DeliverOldest);
    }

    /// <summary>Posted to the main-thread queue once for every waiting message.</summary>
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
