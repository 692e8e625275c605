namespace VQ.SDK;

/// <summary>The checked text.</summary>
public class InputReplyArgs
{
    public string? id;
    public string? content;
    public string? extension;
    public int msgType;

    /// <summary>1 means that the check found nothing.</summary>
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
