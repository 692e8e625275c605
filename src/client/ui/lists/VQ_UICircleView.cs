using Stage.UI;
using Stage.UIEvents;

namespace VQ.UI;

/// <summary>
/// A wheel menu: the children of an object, the balls, roll in from the top of a circle to their places on its arc. A
/// vertical drag then turns the wheel until its first or last ball is in view. Angles are radians; 0 is the object's
/// own place.
/// </summary>
public class VQ_UICircleView : ScriptComponent, IDragHandler, IEndDragHandler
{
    private enum EDragDirection
    {
        None,
        Up,
        Down,
    }

    private sealed class BallInfo(SceneNode transform, float speed, float angle, float target)
    {
        public readonly SceneNode transform = transform;

        /// <summary>The clockwise speed in radians per second.</summary>
        public float speed = speed;
        public float angle = angle;

        /// <summary>The remaining angle to turn.</summary>
        public float target = target;

        /// <summary>True once the ball has come to rest, after which it can be dragged.</summary>
        public bool drag;
    }

    private const float _StartAngle = Maths.Pi / 2f;

    private readonly List<BallInfo> _BallInfo = [];
    private EDragDirection _DragDirection;
    private Vector2 _DeltaChildSize;

    /// <summary>Its children are the balls.</summary>
    public SceneObject? Parent;
    public float Radius = 500f;

    /// <summary>The balls that fit the view. With fewer the wheel does not turn.</summary>
    public int MaxBall = 10;

    /// <summary>Degrees between neighbouring balls.</summary>
    public int DeltaAngle = 6;

    /// <summary>How far the wheel turns for a pixel of a drag.</summary>
    public float Elasticity = 0.3f;

    /// <summary>Radians a second.</summary>
    public float Speed = 5f;

    /// <summary>Unused, but present in templates.</summary>
    public float Frequency = 0.1f;

    private Vector3 _TargetPosition => new(-Radius, 0f, 0f);
    private Vector2 _DeltaParentSize => Node is RectNode rect ? rect.GetSize() / 2f : Vector2.Zero;
    private float _DeltaAngle => DeltaAngle * Maths.DegToRad;

    /// <summary>Starts the roll-in animation, beginning with the last child.</summary>
    public void StartCircle()
    {
        if (Parent == null || Parent.Node.ChildCount == 0)
            return;
        int count = Parent.Node.ChildCount;
        int shown = Math.Min(MaxBall, count);
        int hidden = count - shown;
        if (Parent.Node.GetChild(0) is RectNode first)
            _DeltaChildSize = first.GetSize() / 2f;
        for (int i = count - 1; i >= 0; i--)
        {
            SceneNode ball = Parent.Node.GetChild(i);
            ball.LocalScale = Vector3.One;
            ball.LocalPosition = GetBallPosition(_StartAngle);
            float way = _StartAngle + _DeltaAngle * ((shown - 1) * 0.5f + hidden - _BallInfo.Count);
            _BallInfo.Add(new(ball, Speed, _StartAngle, way));
        }
    }

    /// <summary>Leaves the balls where they are.</summary>
    public void StopCircle() => _BallInfo.Clear();

    protected override void EachFrame()
    {
        if (_BallInfo.Count == 0)
            return;
        bool moving = CanMove();
        foreach (BallInfo ball in _BallInfo)
        {
            if (ball.target <= 0f)
                ball.drag = true;
            else if (!moving)
                ball.target = 0f;
            else
            {
                (ball.angle, ball.target) = GetBallAngle(ball.speed, ball.angle, ball.target);
                ball.transform.LocalPosition = GetBallPosition(ball.angle);
            }
        }
    }

    /// <summary>The angle after this frame, and what is left to turn then.</summary>
    public (float Angle, float Target) GetBallAngle(float speed, float angle, float target)
    {
        float step = Time.Delta * speed;
        float rest = target - MathF.Abs(step);
        return rest > 0f ? (angle - step, rest) : (step > 0f ? angle - target : angle + target, 0f);
    }

    public Vector3 GetBallPosition(float angle) =>
        _TargetPosition + new Vector3(MathF.Cos(angle), MathF.Sin(angle), 0f) * Radius;

    public bool IsInView(Vector3 position) =>
        MathF.Abs(position.X) + _DeltaChildSize.X < _DeltaParentSize.X
        && MathF.Abs(position.Y) + _DeltaChildSize.Y < _DeltaParentSize.Y;

    public bool CanDrag() => _BallInfo.Count >= MaxBall && _BallInfo.TrueForAll(ball => ball.drag);

    /// <summary>
    /// Returns true while the balls roll in, or while turning does not yet bring the end ball into view.
    /// </summary>
    public bool CanMove()
    {
        if (!CanDrag())
            return true;
        if (_BallInfo.Count == 0)
            return false;
        BallInfo first = _BallInfo[0];
        BallInfo last = _BallInfo[^1];
        if (IsInView(first.transform.LocalPosition) && IsInView(last.transform.LocalPosition))
            return false;
        BallInfo end = _DragDirection == EDragDirection.Up ? first : last;
        return !IsInView(GetBallPosition(GetBallAngle(end.speed, end.angle, end.target).Angle));
    }

    public void OnDrag(PointerEventData eventData)
    {
        if (!CanDrag())
            return;
        float way = eventData.Delta.Y;
        _DragDirection = way > 0f ? EDragDirection.Up : EDragDirection.Down;
        foreach (BallInfo ball in _BallInfo)
        {
            ball.speed = way > 0f ? -MathF.Abs(ball.speed) : MathF.Abs(ball.speed);
            ball.target += MathF.Abs(way) / 180f * Elasticity;
        }
    }

    public void OnEndDrag(PointerEventData eventData) { }
}
