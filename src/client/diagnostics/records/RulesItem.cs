namespace VQ.YAML.JSON;

/// <summary>One rule of an asset check, with the assets that break it.</summary>
public class RulesItem
{
    public string? name { get; set; }
    public List<ResultsItem>? results { get; set; }
}
