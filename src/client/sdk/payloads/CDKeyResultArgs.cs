namespace VQ.SDK;

/// <summary>The exchange service's response. Its text is shown to the player.</summary>
public class CDKeyResultArgs
{
    public int status;
    public string? info;

    public bool IsSuccess => status == 1;
}
