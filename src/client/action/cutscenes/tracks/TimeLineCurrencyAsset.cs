/*
 * Holds the authored value lists in a template behaviour and hands out a copy for each build.
 */
using Stage.Timelines;

namespace TimeLine;

public class TimeLineCurrencyAsset : TimelineClip
{
    public TimeLineCurrencyBehaviour TLCurrencyBehaviour = new();

    protected override ClipBehaviour CreateBehaviour(Director director) => TLCurrencyBehaviour.Copy();
}
