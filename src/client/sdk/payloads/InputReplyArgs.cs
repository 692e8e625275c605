namespace VQ.SDK;

/// <summary>The checked text.</summary>
public class InputReplyArgs
{
    public string? id;
    public string? content;
    public string? extension;
    public int msgType;

    /// <summary>1: nothing was found.</summary>
    public int result;

    public void SetData(InputAskArgs ask, int result)
    {
        id = ask.id;
        content = ask.content;
        extension = ask.extension;
        msgType = ask.msgType;
        this.result = result;
    }
}
