namespace VQ.UI;

/// <summary>Objects of a template that scripts reach by number.</summary>
public class VQ_ViewPropertyData : ScriptComponent
{
    public List<StageObject?> Data = [];

    /// <summary>Returns the object, or null if the index is past the end.</summary>
    public StageObject? Get(int index) => index >= Data.Count ? null : Data[index];
}
