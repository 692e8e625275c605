using System.Text;

/// <summary>
/// A sparse table. Rows and columns count from 1; cells at lower numbers can be stored, but no walk visits them.
/// </summary>
public class RwExcelTable
{
    public string? TableName;
    public int NumberOfRows;
    public int NumberOfColumns;

    private readonly Dictionary<int, Dictionary<int, RwExcelTableCell>> cells = [];

    public RwExcelTableCell SetValue(int row, int column, object? value)
    {
        if (GetCell(row, column) is { } cell)
        {
            cell.Value = value;
            return cell;
        }
        CorrectSize(row, column);
        cells.TryAdd(row, []);
        return cells[row][column] = new(row, column, value);
    }

    /// <summary>Returns null if the cell has never been set.</summary>
    public RwExcelTableCell? GetCell(int row, int column) => cells.GetValueOrDefault(row)?.GetValueOrDefault(column);

    /// <summary>Returns the cell's text, or the default if it has none.</summary>
    /// <exception cref="InvalidCastException">The cell holds something other than a text.</exception>
    public object? GetValue(int row, int column, object? defaultValue) =>
        (string?)GetCell(row, column)?.Value is { Length: > 0 } text ? text : defaultValue;

    /// <summary>Creates an absent cell with an empty text.</summary>
    public object? GetCellValue(int row, int column) => (GetCell(row, column) ?? SetValue(row, column, "")).Value;

    public int Max(int a, int b) => Math.Max(a, b);

    /// <summary>Grows the table to cover this cell. It never shrinks.</summary>
    public void CorrectSize(int row, int column)
    {
        NumberOfRows = Max(NumberOfRows, row);
        NumberOfColumns = Max(NumberOfColumns, column);
    }

    public void SetCellTypeRow(int rowIndex, RwExcelTableCellType type)
    {
        for (int column = 1; column <= NumberOfColumns; column++)
            GetCell(rowIndex, column)?.Type = type;
    }

    /// <param name="values">The choices, which all the column's cells then share. Null keeps each cell's own.</param>
    public void SetCellTypeColumn(int columnIndex, RwExcelTableCellType type, List<string>? values = null)
    {
        for (int row = 1; row <= NumberOfRows; row++)
        {
            if (GetCell(row, columnIndex) is not { } cell)
                continue;
            cell.Type = type;
            cell.ValueSelected = values ?? cell.ValueSelected;
        }
    }

    /// <summary>Returns the table as text, with a line for each row and a blank after each cell.</summary>
    public string ShowLog()
    {
        StringBuilder text = new();
        for (int row = 1; row <= NumberOfRows; row++)
        {
            for (int column = 1; column <= NumberOfColumns; column++)
                text.Append($"{GetValue(row, column, null)} ");
            text.Append('\n');
        }
        return text.ToString();
    }
}
