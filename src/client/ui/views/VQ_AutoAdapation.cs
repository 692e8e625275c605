/// <summary>A picture of fixed proportions that covers the screen.</summary>
public class VQ_AutoAdapation : ScriptComponent
{
    public float ratio = 1.7777778f;
    private Vector2 fittedTo;

    protected override void WhenCreated() => Fit();

    protected override void EachLateFrame()
    {
        if (fittedTo != Screen.Resolution)
            Fit();
    }

    private void Fit()
    {
        fittedTo = Screen.Resolution;
        if (Node is not RectNode rect)
            return;
        float screen = (float)Screen.Width / Screen.Height;
        (rect.AnchorMin, rect.AnchorMax, rect.SizeDelta) =
            ratio <= screen
                ? (new(0f, 0.5f), new(1f, 0.5f), new(0f, screen * 1080f / ratio))
                : (new Vector2(0.5f, 0f), new Vector2(0.5f, 1f), new Vector2(ratio * 1920f / screen, 0f));
    }
}
