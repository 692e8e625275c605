namespace VQ.YAML.JSON;

/// <summary>The report of an asset check: categories of rules, and for each rule the assets that break it.</summary>
public class VQ_Root
{
    public List<DatasItem>? datas { get; set; }
}
