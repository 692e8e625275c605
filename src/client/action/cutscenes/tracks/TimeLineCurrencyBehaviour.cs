namespace TimeLine;

public class TimeLineCurrencyBehaviour : TimeLineBehaviour
{
    /// <summary>A note for the author.</summary>
    public string des = "具体逻辑需要找前端程序对齐";
    public List<int> _IntEvents = [];
    public List<string> _StrEvents = [];
    public List<bool> _BooEvents = [];
    public int timeLineID = -1;

    protected override void WhenBuilt()
    {
        timeLineID = TimeLineControl.IdOf(Director);
        // The lists came from the shared asset, and scripts may change the ones that they get.
        _IntEvents = [.. _IntEvents];
        _StrEvents = [.. _StrEvents];
        _BooEvents = [.. _BooEvents];
    }

    private protected override void Begin() => Scripts.TimeLineCurrencyProcessFrame(_IntEvents, _StrEvents, _BooEvents);

    protected override void WhenPaused()
    {
        if (Rearm())
            Scripts.TimeLineCurrencyPause(_IntEvents, _StrEvents, _BooEvents);
    }
}
