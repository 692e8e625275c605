namespace VQ.SDK;

/// <summary>The player's character, as the publisher's SDK reads it.</summary>
public class RoleInfoArgs : SDKBaseArgs
{
    public RoleInfoArgs() { }

    public RoleInfoArgs(string? jsonStr)
        : base(jsonStr) { }

    public int sendtype
    {
        get => Get<int>();
        set => Set(value);
    }
    public string playerid
    {
        get => Get<string>();
        set => Set(value);
    }
    public string rolename
    {
        get => Get<string>();
        set => Set(value);
    }
    public int rolelevel
    {
        get => Get<int>();
        set => Set(value);
    }
    public int viplevel
    {
        get => Get<int>();
        set => Set(value);
    }
    public int serverid
    {
        get => Get<int>();
        set => Set(value);
    }
    public string laborunion
    {
        get => Get<string>();
        set => Set(value);
    }
    public string servername
    {
        get => Get<string>();
        set => Set(value);
    }
    public string roleCreateTime
    {
        get => Get<string>();
        set => Set(value);
    }
    public string roleLevelMTime
    {
        get => Get<string>();
        set => Set(value);
    }
}
