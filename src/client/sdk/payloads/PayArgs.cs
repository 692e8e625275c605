namespace VQ.SDK;

/// <summary>An order, as the publisher's SDK reads it.</summary>
public class PayArgs : SDKBaseArgs
{
    public PayArgs() { }

    public PayArgs(string? jsonStr)
        : base(jsonStr) { }

    public string OrderId
    {
        get => Get<string>();
        set => Set(value);
    }
    public string productId
    {
        get => Get<string>();
        set => Set(value);
    }
    public string productName
    {
        get => Get<string>();
        set => Set(value);
    }
    public string productDesc
    {
        get => Get<string>();
        set => Set(value);
    }
    public string price
    {
        get => Get<string>();
        set => Set(value);
    }
    public string serverId
    {
        get => Get<string>();
        set => Set(value);
    }
    public string coinNum
    {
        get => Get<string>();
        set => Set(value);
    }
    public string buyNum
    {
        get => Get<string>();
        set => Set(value);
    }
    public string currency
    {
        get => Get<string>();
        set => Set(value);
    }
    public string rate
    {
        get => Get<string>();
        set => Set(value);
    }
    public string extension
    {
        get => Get<string>();
        set => Set(value);
    }
    public string webextension
    {
        get => Get<string>();
        set => Set(value);
    }
}
