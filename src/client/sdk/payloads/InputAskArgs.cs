namespace VQ.SDK;

/// <summary>A text of the player's that is to be checked.</summary>
public class InputAskArgs
{
    public string? id, content, extension, roleId, uid, nickName;
    public int msgType;
    public string? deviceId;
    public int publishTime;
}
