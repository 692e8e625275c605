/// <summary>A workbook of sparse tables, for the developers' tools.</summary>
public class RwExcel
{
    public List<RwExcelTable> Tables = [];

    /// <summary>Returns the texts of all tables, one after the other.</summary>
    public string ShowLog() => string.Concat(Tables.Select(table => table.ShowLog()));
}
