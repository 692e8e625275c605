/// <summary>
/// Anchors a UI object above its own position on the screen. Once that is out of view it deactivates the object, and
/// with it itself.
/// </summary>
public class Test_InView : ScriptComponent
{
    private RectNode? rt;

    public static bool IsInView(Vector3 worldPos)
    {
        Camera camera = Camera.Main!;
        bool isInFront = Vector3.Dot((worldPos - camera.Node.Position).Normalized, camera.Node.Forward) > 0f;
        return isInFront && camera.WorldToViewportPoint(worldPos) is { X: >= 0f and <= 1f, Y: >= 0f and <= 1f };
    }

    protected override void WhenStarted() => rt = GetComponent<RectNode>();

    protected override void EachFrame()
    {
        if (!IsInView(Node.Position))
        {
            Owner.SetActive(false);
            return;
        }
        Vector3 onScreen = Camera.Main!.WorldToScreenPoint(Node.Position);
        rt!.AnchoredPosition = new(onScreen.X - Screen.Width / 2, onScreen.Y - Screen.Height / 2 + 60f);
    }
}
