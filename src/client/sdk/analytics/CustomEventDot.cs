namespace VQ.SDK;

/// <summary>One analytics event: its key values, and a description for the authors.</summary>
[Serializable]
public class CustomEventDot
{
    /// <summary>0 marks an empty entry.</summary>
    public int id;
    public string content = "";
    public string classifiedId = "";
    public string classifiedName = "";
    public string actId = "";
    public string actName = "";
}
