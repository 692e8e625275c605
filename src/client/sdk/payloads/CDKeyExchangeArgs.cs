namespace VQ.SDK;

/// <summary>A gift code and who redeems it.</summary>
public class CDKeyExchangeArgs
{
    public string gameid = "";
    public string cdkey = "";
    public string channelid = "";
    public string extension = "";
    public string level = "";
    public string playerid = "";
    public string serverid = "";
    public string uid = "";
    public string viplevel = "";

    /// <summary>The form text, unescaped as the exchange service expects it.</summary>
    public string GetPostData() => PostData(cdkey);

    internal string PostDataForLog() => PostData(Secrets.Hide(cdkey));

    private string PostData(string code) =>
        $"cdkey={code}&channelid={channelid}&extension={extension}&level={level}&playerid={playerid}&serverid={serverid}&uid={uid}&viplevel={viplevel}";
}
