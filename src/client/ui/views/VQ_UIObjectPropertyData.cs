namespace VQ.UI;

/// <summary>Objects of a template that scripts reach by name.</summary>
public class VQ_UIObjectPropertyData : VQ_ViewPropertyData
{
    private readonly Dictionary<string, StageObject> dic_Datas = [];

    protected override void WhenCreated()
    {
        foreach (StageObject? one in Data)
            if (one != null && !dic_Datas.TryAdd(one.Name, one))
                DebugLog.Error($"{Name} lists two objects named {one.Name}; the first counts.");
    }

    public StageObject? Get(string objName) => dic_Datas.GetValueOrDefault(objName);
}
