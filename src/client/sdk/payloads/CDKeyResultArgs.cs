namespace VQ.SDK;

/// <summary>The exchange service's answer; its text is for the player.</summary>
public class CDKeyResultArgs
{
    public int status;
    public string? info;

    public bool IsSuccess => status == 1;
}
