using Stage.UI;
using VQ.AB;
using VQ.Manager;

namespace VQ.UI;

/// <summary>
/// A row of stars that shows a rating in halves. Its cells, made from the template "StarCell", stand below the child
/// "StarGrid"; each has the children "Star" and "HalfStar".
/// </summary>
public class VQ_UIStar : VQ_ComponentBase
{
    public enum StarColorE
    {
        WHITE = 1,
        GREEN,
        BLUE,
        PURPLE,
        ORANGE,
        RED,
    }

    // These are looked up on use, because scripts fill rows on pages that have not been shown yet.
    private RectNode? StarGrid => Node.Find("StarGrid") as RectNode;
    private SceneObject? go;

    public int Count { get; set; } = 1;

    /// <summary>The current cells, excluding those that wait for destruction at the end of the frame.</summary>
    private SceneNode[] Cells => StarGrid == null ? [] : [.. StarGrid.Children.Where(cell => !cell.Owner.IsDoomed)];

    /// <summary>Recreates the row with this many empty stars.</summary>
    public void Init(int count = 5)
    {
        Count = count;
        Refresh();
    }

    public void Refresh()
    {
        foreach (SceneNode cell in Cells)
            Destroy(cell.Owner);
        if (go == null)
            go = VQ_SceneObject_AB.LoadTemplate<SceneObject>("StarCell");
        for (int i = 0; i < Count; i++)
            VQ_ViewManager.UIAddChild(StarGrid!.Owner, go);
    }

    /// <summary>Shows a rating in half stars. A rating above the maximum is ignored.</summary>
    public void SetVlu(int val)
    {
        if (val > 2 * Count)
            return;
        SceneNode[] cells = Cells;
        for (int i = 0; i < cells.Length; i++)
        {
            Show(cells[i], "Star", val >= 2 * i + 2);
            Show(cells[i], "HalfStar", val == 2 * i + 1);
        }
    }

    private static void Show(SceneNode cell, string part, bool shown)
    {
        if (cell.Find(part) is var found && found != null)
            found.Owner.SetActive(shown);
    }

    public void SetColor(int Type)
    {
        Color color = (StarColorE)Type switch
        {
            StarColorE.GREEN => new(0f, 1f, 0f),
            StarColorE.BLUE => new(0f, 0f, 1f),
            StarColorE.PURPLE => new(0.5f, 0.5f, 0.5f),
            StarColorE.ORANGE => new(1f, 0.92156863f, 0.015686275f),
            StarColorE.RED => new(1f, 0f, 0f),
            _ => Color.White,
        };
        foreach (SceneNode cell in Cells)
            if (cell.GetComponentInChildren<Image>() is var image && image != null)
                image.Color = color;
    }

    public void SetIcon() { }
}
