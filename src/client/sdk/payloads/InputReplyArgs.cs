namespace VQ.SDK;

/// <summary>The checked text.</summary>
public class InputReplyArgs
{
    public string? id, content, extension;
    public int msgType;
    /// <summary>1: nothing was found.</summary>
    public int result;

    public void SetData(InputAskArgs ask, int result)
    {
        (id, content, extension, msgType) = (ask.id, ask.content, ask.extension, ask.msgType);
        this.result = result;
    }
}
