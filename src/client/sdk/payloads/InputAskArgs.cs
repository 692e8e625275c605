namespace VQ.SDK;

/// <summary>A text that the player entered, to be checked.</summary>
public class InputAskArgs
{
    public string? id;
    public string? content;
    public string? extension;
    public string? roleId;
    public string? uid;
    public string? nickName;
    public int msgType;
    public string? deviceId;
    public int publishTime;
}
