/// <summary>The control that an editor shows for a cell.</summary>
public enum RwExcelTableCellType
{
    None,
    TextField,
    Label,
    Popup,
}
