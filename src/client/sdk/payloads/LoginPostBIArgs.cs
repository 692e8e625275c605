using System.Globalization;

namespace VQ.SDK;

/// <summary>The analytics data that is reported after a login.</summary>
public class LoginPostBIArgs : SDKBaseArgs
{
    private const string PublisherGameId = "100001";

    public LoginPostBIArgs() { }

    public LoginPostBIArgs(LoginSuccessArgs args)
    {
        gameid = args.gameid;
        snid = Number(args.channel);
        openid = args.uid;
        mac = args.mac;
    }

    public LoginPostBIArgs(string snid, string uid, string mac, string service_code)
    {
        gameid = PublisherGameId;
        this.snid = Number(snid);
        openid = uid;
        this.mac = mac;
        this.service_code = service_code;
    }

    public string ip
    {
        get => Get<string>();
        set => Set(value);
    }
    public string gameid
    {
        get => Get<string>();
        set => Set(value);
    }
    public int snid
    {
        get => Get<int>();
        set => Set(value);
    }
    public string openid
    {
        get => Get<string>();
        set => Set(value);
    }
    public string device
    {
        get => Get<string>();
        set => Set(value);
    }
    public string os
    {
        get => Get<string>();
        set => Set(value);
    }
    public string mac
    {
        get => Get<string>();
        set => Set(value);
    }
    public string service_code
    {
        get => Get<string>();
        set => Set(value);
    }

    private static int Number(string text) =>
        int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out int number) ? number : 0;
}
