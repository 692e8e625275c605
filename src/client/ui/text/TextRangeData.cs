/// <summary>
/// The characters that players may use in names and messages. Only the international set is consulted.
/// </summary>
public class TextRangeData : AssetObject
{
    public string TEXT_RANGE = "";
    public string TEXT_RANGE_KR = "";
    public string TEXT_RANGE_INT = "";
    public string TEXT_RANGE_VI = "";

    /// <summary>Returns whether the text has UTF-16 units that are not allowed, and outputs it without them.</summary>
    public bool IsOutOfRange(string str, out string result)
    {
        result = string.Concat(str.Where(TEXT_RANGE_INT.Contains));
        return result.Length != str.Length;
    }

    public override void OnSave() { }

    public override void OnLoad() { }

    public override void OnRelease() { }
}
