using Tweening;

// Knock-backs, arcs and lifts. A move whose speed, time or distance is next to nothing starts no tween and returns
// null. Scripts pass "skId" and "isPreview", which are not used. The moves that are said to be local compute world
// positions and write them as local ones, so they are meant for nodes whose parents stand at the origin.
public partial class ActionProcess
{
    private const float Negligible = 0.0001f;

    /// <summary>The ease of the arcs: fast at the start, and slowing to a stop.</summary>
    [PerProcess]
    private static readonly AnimationCurve S_Diaup_AnimationCurve = new([new(0f, 0f, 2f, 2f), new(1f, 1f, 0f, 0f)]);

    /// <summary>A local arc that bulges along z by the node's distance from <paramref name="circle"/>.</summary>
    public static void ArcWithFixationPos(SceneNode obj, Vector3 circle, Vector3 targetPos, float speed)
    {
        if (speed < Negligible)
            return;
        Vector3 start = obj.Position;
        Vector3 bulge = Vector3.Forward * Vector3.Distance(start, circle);
        LocalArc(obj, start, bulge, targetPos, Vector3.Distance(start, targetPos) / speed);
    }

    /// <summary>Throws the node along a direction, in an arc of this height.</summary>
    public static Tweener? DiaupWithFixationDir(
        SceneNode obj,
        float distance,
        Vector3 dir,
        float height,
        float speed,
        int skId,
        bool isPreview = false
    )
    {
        if (distance < Negligible || speed < Negligible)
            return null;
        Vector3[] arc = ArcPoints(obj.Position, Vector3.Up * height, obj.Position + dir * distance);
        return EasedAsArc(obj.TweenPath(arc, distance / speed, PathType.CatmullRom));
    }

    /// <summary>A straight local move at constant speed.</summary>
    public static void FlyingWithFixationPos(SceneNode obj, Vector3 targetPos, float speed, bool isPreview = false)
    {
        if (speed < Negligible)
            return;
        obj.TweenLocalPosition(targetPos, Vector3.Distance(obj.Position, targetPos) / speed).SetEase(Ease.Linear);
    }

    /// <summary>Throws the node to a position, in a local arc of this height.</summary>
    public static Tweener? DiaupWithFixationPos(
        SceneNode obj,
        Vector3 targetPos,
        float height,
        float time,
        bool isPreview = false
    ) => time < Negligible ? null : LocalArc(obj, obj.Position, Vector3.Up * height, targetPos, time);

    /// <param name="distance">Only sets the duration, together with the speed.</param>
    public static Tweener? DiaupWithFixationPos(
        SceneNode obj,
        Vector3 targetPos,
        float distance,
        float height,
        float speed,
        int skId,
        Action? complete = null,
        bool isPreview = false
    ) =>
        speed < Negligible
            ? null
            : Then(LocalArc(obj, obj.Position, Vector3.Up * height, targetPos, distance / speed), complete);

    /// <summary>A local arc that starts at <paramref name="src"/> and leads towards the node, and past it.</summary>
    public static Tweener? DiaupWithCircle(
        Vector3 src,
        SceneNode target,
        float distance,
        float height,
        float speed,
        int skId,
        bool isPreview = false
    )
    {
        if (distance < Negligible || speed < Negligible)
            return null;
        Vector3 end = src + (target.Position - src).Normalized * distance;
        return LocalArc(target, src, Vector3.Up * height, end, distance / speed);
    }

    /// <summary>Pushes the node away from <paramref name="src"/>.</summary>
    public static Tweener? RepelWithCircle(
        Vector3 src,
        SceneNode obj,
        float distance,
        float speed,
        int skId,
        bool isPreview = false
    ) => Push(obj, (obj.Position - src).Normalized, distance, speed);

    /// <summary>Pushes the node to the point at this direction and distance from <paramref name="src"/>.</summary>
    /// <param name="df">The duration.</param>
    public static Tweener RepelWithFixationDir(
        Vector3 src,
        SceneNode obj,
        Vector3 dir,
        float distance,
        float df,
        int skId,
        bool isPreview = false
    ) => Slide(obj, [obj.Position, src + dir * distance], df);

    public static Tweener? RepelWithFixationPos(
        Vector3 targetPos,
        SceneNode obj,
        float speed,
        int skId,
        Action? complete = null,
        bool isPreview = false
    ) =>
        speed < Negligible
            ? null
            : Then(Slide(obj, [obj.Position, targetPos], Vector3.Distance(obj.Position, targetPos) / speed), complete);

    /// <summary>Pushes the node along its own forward axis.</summary>
    public static Tweener? RepelWithFixationPos(
        SceneNode obj,
        float distance,
        float speed,
        int skId,
        bool isPreview = false
    ) => Push(obj, obj.Forward, distance, speed);

    /// <summary>Moves the node along a quadratic Bezier curve, in <paramref name="size"/> straight pieces.</summary>
    public static Tweener? MoveByBezier(
        SceneNode? trans,
        Vector3 mid,
        Vector3 end,
        float duration,
        int size,
        float delay
    )
    {
        if (trans == null || size < 1)
            return null;
        var points = new Vector3[size + 1];
        for (int i = 0; i <= size; i++)
            points[i] = GetBezierPoint(trans.Position, mid, end, (float)i / size);
        Tweener move = Slide(trans, points, duration);
        move.SetDelay(delay);
        return move;
    }

    public static Vector3 GetBezierPoint(Vector3 start, Vector3 mid, Vector3 end, float t) =>
        (1f - t) * (1f - t) * start + 2f * t * (1f - t) * mid + t * t * end;

    /// <summary>
    /// Lifts the node, on top of its other moves. An earlier lift stops where it is, without its callback.
    /// </summary>
    /// <param name="IsUpdate">Called at each step with the tween's ID.</param>
    public static void MoveBy(
        SceneNode targetTransform,
        float height,
        float time,
        Action? descendCall,
        Action<string>? IsUpdate = null
    )
    {
        string id = $"{targetTransform.InstanceId}AIR";
        Tweens.Kill(id);
        Tween lift = Then(targetTransform.TweenBlendableLocalPosition(Vector3.Up * height, time), descendCall)
            .SetId(id);
        if (IsUpdate is not null)
            lift.OnUpdate(() => IsUpdate(id));
    }

    /// <summary>Searches depth first, from the root itself, for a node whose name contains the text.</summary>
    public static SceneNode? FindObjWithRecursively(SceneNode root, string name) =>
        Array.Find(root.GetComponentsInChildren<SceneNode>(true), node => node.Name.Contains(name));

    private static Vector3[] ArcPoints(Vector3 start, Vector3 bulge, Vector3 end) =>
        [start, (start + end) / 2f + bulge, end];

    private static Tweener LocalArc(SceneNode node, Vector3 start, Vector3 bulge, Vector3 end, float duration) =>
        EasedAsArc(node.TweenLocalPath(ArcPoints(start, bulge, end), duration, PathType.CatmullRom));

    private static Tweener EasedAsArc(Tweener move) => (Tweener)move.SetEase(S_Diaup_AnimationCurve);

    private static Tweener? Push(SceneNode node, Vector3 direction, float distance, float speed) =>
        distance < Negligible || speed < Negligible
            ? null
            : Slide(node, [node.Position, node.Position + direction * distance], distance / speed);

    private static Tweener Slide(SceneNode node, Vector3[] points, float duration) =>
        (Tweener)node.TweenPath(points, duration).SetEase(Ease.Linear);

    private static Tweener Then(Tweener move, Action? complete) =>
        complete is null ? move : (Tweener)move.OnComplete(complete.Invoke);
}
