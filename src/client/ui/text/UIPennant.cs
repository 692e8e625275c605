using TextMesh;
using VQ.Manager;

namespace TarnFramework.UI;

/// <summary>One state of a <see cref="UIPennant"/>.</summary>
[Serializable]
public struct PntStateData(
    bool use_i18n,
    string tableName,
    int tableID,
    bool overrideFont,
    Font? font,
    bool overrideColor,
    Color color
)
{
    public bool use_i18n = use_i18n;
    public string tableName = tableName;
    public int tableID = tableID;
    public bool overrideFont = overrideFont;
    public Font? font = font;
    public bool overrideColor = overrideColor;
    public Color color = color;

    public static PntStateData Default => new(false, "StringUi", -1, false, null, false, new(0f, 0f, 0f));
}

/// <summary>Gives the text-mesh text on its object a localised text, a font and a colour for each state.</summary>
public class UIPennant : UIMultipleStateComponent<PntStateData>
{
    private TextMeshLabel? _text;

    public TextMeshLabel? Native
    {
        get
        {
            Begin();
            return _text != null ? _text : _text = GetComponent<TextMeshLabel>();
        }
    }

    [NotAuthored]
    public string text
    {
        get => Native!.TextValue;
        set => Native!.TextValue = value;
    }

    public string GetLocalizationText(string tableName, int id, bool forceRefresh) =>
        VQ_i18nCacheManager.GetInstance().Get(tableName, id, forceRefresh);

    public override bool SetState(int targetState, bool force = false)
    {
        if (!force && targetState == CurrentState || GetState(targetState) is not { } data)
            return false;
        CurrentState = targetState;
        if (data.use_i18n)
            text = GetLocalizationText(data.tableName, data.tableID, force);
        if (data.overrideFont)
            Native!.Font = data.font;
        if (data.overrideColor)
            Native!.Color = data.color;
        return true;
    }
}
