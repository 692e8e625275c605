namespace VQ.SDK;

/// <summary>A text of the player's that is to be checked.</summary>
public class InputAskArgs
{
    public string? id, content, extension, roleId, uid, nickName;
    public int msgType;
    public string? deviceId;
    public int publishTime;
}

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
