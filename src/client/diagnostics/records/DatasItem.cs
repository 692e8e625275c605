namespace VQ.YAML.JSON;

/// <summary>One category of rules in a <see cref="VQ_Root"/>.</summary>
public class DatasItem
{
    public string? category { get; set; }
    public List<RulesItem>? rules { get; set; }
}
