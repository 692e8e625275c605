/// <summary>One cell of a <see cref="RwExcelTable"/>, with the control that an editor shows for it.</summary>
public class RwExcelTableCell(int row, int column, object? value)
{
    public int RowIndex = row;
    public int ColumnIndex = column;
    public object? Value = value;

    /// <summary>The choices of a pop-up cell.</summary>
    public List<string> ValueSelected = [];
    public float width = 50f;
    public RwExcelTableCellType Type = RwExcelTableCellType.TextField;
}
