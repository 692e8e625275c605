namespace TimeLine;

/// <summary>The texts of a cut-scene's screen.</summary>
public class TimeLineUI : ScriptComponent
{
    public List<TimeLineText?> TimeLineTextList = [];

    /// <summary>Returns null if no text's object has this name.</summary>
    public TimeLineText? GetTimeLineTextByName(string name) =>
        TimeLineTextList.Find(text => text != null && text.Name == name);
}
