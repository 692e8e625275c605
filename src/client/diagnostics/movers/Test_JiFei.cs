using Tweening;

/// <summary>Releasing Space throws the object backwards in an arc, and logs each point of the flight.</summary>
public class Test_JiFei : ScriptComponent
{
    private const int Resolution = 10;

    /// <summary>The distance of the throw.</summary>
    public float dir = 3f;

    /// <summary>The height of the arc.</summary>
    public float h = 5f;

    /// <summary>The duration in seconds.</summary>
    public float t = 2f;

    // These three are not used.
    public SceneObject? player;
    public Vector3 range;
    public Vector3 tempV3;

    /// <summary>Eases the flight. Without a curve the default ease applies.</summary>
    public AnimationCurve? curve;

    /// <summary>The running flights, whose paths are drawn as gizmos.</summary>
    private readonly List<TweenPath> paths = [];

    protected override void EachFrame()
    {
        if (!Input.GetKeyUp(KeyCode.Space))
            return;
        Vector3 start = Node.Position;
        Vector3 back = Node.Forward * -dir;
        TweenPath path = new(
            [start, start + back * 0.5f + Vector3.Up * h, start + back],
            PathType.CatmullRom,
            Resolution
        );
        paths.Add(path);
        Tween flight = Tweens
            .To(share => Place(path.Point(share)), 0f, 1f, t)
            .SetTarget(Node)
            .OnKill(() => paths.Remove(path));
        if (curve is not null)
            flight.SetEase(curve);
    }

    protected override void EachGizmoPass()
    {
        const float Lines = 2 * Resolution;
        Gizmos.Color = Color.Red;
        foreach (TweenPath path in paths)
            for (int i = 0; i < Lines; i++)
                Gizmos.DrawLine(path.Point(i / Lines), path.Point((i + 1) / Lines));
    }

    private void Place(Vector3 point)
    {
        Node.Position = point;
        DebugLog.Error("Set: " + point);
    }
}
