namespace TimeLine;

public class TimeLineDialogueBehaviour : TimeLineBehaviour
{
    public int Id = -1;

    // Authors may set these three; the client does not act on them.
    public string TextName = "";
    public TimeLineText? _TLText;
    public bool HasToPause;

    private protected override void Begin() => Scripts.ShowDialogue(Id);

    protected override void WhenPaused()
    {
        if (Rearm())
            Scripts.ShowDialogue(-1);
    }
}
