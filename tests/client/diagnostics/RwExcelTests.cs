/*
 * Checks that a table grows when a cell is set, that reading or typing never creates cells, and
 * how its text form treats gaps and values that are not strings.
 */
namespace Client.Tests;

public sealed class RwExcelTests
{
    private readonly RwExcelTable table = new();

    [Fact]
    public void A_table_grows_to_its_cells_and_shows_them_from_row_and_column_one()
    {
        Assert.Equal("", table.ShowLog());
        // Row and column zero can be stored, but the text form starts at one and leaves this value
        // out.
        table.SetValue(0, 0, "hidden");
        // Setting a cell again keeps the cell object and replaces its value; the braces show that
        // the text is not taken for a format string.
        Assert.Same(table.SetValue(2, 2, "old"), table.SetValue(2, 2, "{0}"));
        Assert.Equal("none", table.GetValue(1, 1, "none"));
        Assert.Null(table.GetCell(1, 1));
        // Column 3 lies beyond the table, whereas (1, 1) above lies inside it without a cell; both
        // are read without an exception.
        Assert.Equal("", table.GetCellValue(1, 3));
        Assert.Equal("none", table.GetValue(1, 3, "none"));
        Assert.Equal("   \n {0}  \n", new RwExcel { Tables = [table] }.ShowLog());

        table.SetValue(1, 1, 5);
        Assert.Throws<InvalidCastException>(table.ShowLog);
    }

    [Fact]
    public void Types_and_choices_reach_only_the_cells_that_exist()
    {
        RwExcelTableCell cell = table.SetValue(2, 2, "a");
        List<string> choices = ["a", "b"];
        table.SetCellTypeColumn(2, RwExcelTableCellType.Popup, choices);
        // Without a list of choices the call changes the type and keeps the earlier choices.
        table.SetCellTypeColumn(2, RwExcelTableCellType.None);
        Assert.Equal((RwExcelTableCellType.None, choices), (cell.Type, cell.ValueSelected));
        table.SetCellTypeRow(2, RwExcelTableCellType.Label);
        Assert.Equal((RwExcelTableCellType.Label, null, null), (cell.Type, table.GetCell(1, 2), table.GetCell(2, 1)));
    }
}
