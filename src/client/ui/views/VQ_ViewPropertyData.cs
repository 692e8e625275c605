namespace VQ.UI;

/// <summary>Objects of a template that scripts reach by number.</summary>
public class VQ_ViewPropertyData : ScriptComponent
{
    public List<StageObject?> Data = [];

    /// <summary>None past the end.</summary>
    public StageObject? Get(int index) => index >= Data.Count ? null : Data[index];
}

/// <summary>Objects of a template that scripts reach by name.</summary>
public class VQ_UIObjectPropertyData : VQ_ViewPropertyData
{
    private readonly Dictionary<string, StageObject> dic_Datas = [];

    protected override void WhenCreated()
    {
        foreach (StageObject? one in Data)
            if (one != null && !dic_Datas.TryAdd(one.Name, one)) DebugLog.Error($"{Name} lists two objects named {one.Name}; the first counts.");
    }

    public StageObject? Get(string objName) => dic_Datas.GetValueOrDefault(objName);
}

/// <summary>The template that a view is made from.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class UIPrefbleNameAttribute(string name) : Attribute
{
    public string Name { get; } = name;
}
