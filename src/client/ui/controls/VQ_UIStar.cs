namespace VQ.UI;

/// <summary>A row of stars that shows a rating in halves.</summary>
public class VQ_UIStar : ScriptComponent
{
    public int Count { get; set; } = 1;
    public void Init(int count = 5) => Count = count;
    public void Refresh() { }
    public void SetVlu(int val) { }
    public void SetColor(int Type) { }
    public void SetIcon() { }
}
