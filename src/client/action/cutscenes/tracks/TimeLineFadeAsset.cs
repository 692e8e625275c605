/*
 * Holds a fade's colour and its two alphas; the fade's duration is the clip's own length.
 */
using Stage.Timelines;

namespace TimeLine;

public class TimeLineFadeAsset : TimelineClip
{
    public Color FadeColor = Color.Black;
    public float StartAlpha;
    public float EndAlpha = 1f;
    public TimeLineFadeBehaviour TLFadeBehaviour = new();

    protected override ClipBehaviour CreateBehaviour(Director director) => TLFadeBehaviour.Copy();
}
