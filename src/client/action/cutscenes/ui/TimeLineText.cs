/*
 * Sets or empties a text; hiding leaves its object switched on.
 */
using Stage.UI;

namespace TimeLine;

public class TimeLineText : Text
{
    public void Show(string content) => TextValue = content;

    public void Hide() => TextValue = "";
}
