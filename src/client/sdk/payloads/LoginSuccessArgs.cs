namespace VQ.SDK;

/// <summary>The result of a successful login.</summary>
public class LoginSuccessArgs : SDKBaseArgs
{
    public string uid
    {
        get => Get<string>();
        set => Set(value);
    }
    public string token
    {
        get => Get<string>();
        set => Set(value);
    }
    public string channel
    {
        get => Get<string>();
        set => Set(value);
    }
    public string gameid
    {
        get => Get<string>();
        set => Set(value);
    }
    public string ext
    {
        get => Get<string>();
        set => Set(value);
    }
    public string nickname
    {
        get => Get<string>();
        set => Set(value);
    }
    public string sex
    {
        get => Get<string>();
        set => Set(value);
    }
    public string headimg
    {
        get => Get<string>();
        set => Set(value);
    }
    public string logintype
    {
        get => Get<string>();
        set => Set(value);
    }
    public string mac
    {
        get => Get<string>();
        set => Set(value);
    }
}
