namespace VQ.UI;

/// <summary>Objects of a template that scripts reach by name.</summary>
public class VQ_UIObjectPropertyData : VQ_ViewPropertyData
{
    private Dictionary<string, StageObject>? dic_Datas;

    /// <summary>Indexed on first use, because scripts also ask pages that have not been shown yet.</summary>
    private Dictionary<string, StageObject> ByName => dic_Datas ??= Index();

    protected override void WhenCreated() => _ = ByName;

    private Dictionary<string, StageObject> Index()
    {
        Dictionary<string, StageObject> byName = [];
        foreach (StageObject? one in Data)
            if (one != null && !byName.TryAdd(one.Name, one))
                DebugLog.Error($"{Name} lists two objects named {one.Name}; the first counts.");
        return byName;
    }

    public StageObject? Get(string objName) => ByName.GetValueOrDefault(objName);
}
