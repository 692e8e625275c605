namespace VQ.YAML.JSON;

/// <summary>The report of an asset check: categories of rules, and for each rule the assets that break it.</summary>
public class VQ_Root
{
    public List<DatasItem>? datas { get; set; }
}

public class DatasItem
{
    public string? category { get; set; }
    public List<RulesItem>? rules { get; set; }
}

public class RulesItem
{
    public string? name { get; set; }
    public List<ResultsItem>? results { get; set; }
}

public class ResultsItem
{
    public string? asset { get; set; }
    public string? advice { get; set; }
}
