namespace VQ.YAML.JSON;

/// <summary>An asset that breaks a rule, and what to do about it.</summary>
public class ResultsItem
{
    public string? asset { get; set; }
    public string? advice { get; set; }
}
