namespace TimeLine;

public class TimeLineDialogueBehaviour : TimeLineBehaviour
{
    public int Id = -1;

    // Authors may set these two; the client does not act on them.
    public string TextName = "";
    public bool HasToPause;

    private protected override void Begin() => Scripts.ShowDialogue(Id);

    protected override void WhenPaused()
    {
        if (Rearm())
            Scripts.ShowDialogue(-1);
    }
}
