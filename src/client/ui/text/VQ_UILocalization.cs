/// <summary>Names the script expression for a text.</summary>
public class VQ_UILocalization : ScriptComponent
{
    public int textId { get; set; }
    public string LocalText => $"StringUiTable.get({textId})";
}
