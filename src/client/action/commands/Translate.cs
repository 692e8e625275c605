using static SkillEditor.ActionEnum;

/// <summary>
/// Flies an effect object to a position, after a target, or along a curve. Each flight reports its end once. Switching
/// the object off ends the flight, and moves the object to the origin.
/// </summary>
public class Translate : ScriptComponent
{
    public enum TranslateE
    {
        None,
        Pos,
        Transform,
        Bezier,
    }

    private const float ArrivalDistance = 0.1f;
    private const float LongestChase = 10f;

    private TranslateE _TranslateType = TranslateE.Pos;
    private float _Speed;
    private Vector3 _TargetPos;
    private SceneNode? _Target;

    /// <summary>The game time at which a chase or a curve begins.</summary>
    private float _StartTime;
    private Vector3 _startPoint;
    private Vector3 _midPoint;
    private float _duration;

    /// <summary>Gets the object, and the seconds until it arrives.</summary>
    private Action<SceneObject, float>? _onTranslateOver;

    /// <summary>It has no effect on the flight.</summary>
    [NotAuthored]
    public TranslateWrapModeE _TranslateWrapModeE { get; private set; }

    /// <summary>Sets up a straight flight. <see cref="Run"/> reports its end in advance.</summary>
    public void Init(
        float speed,
        Vector3 targetPos,
        TranslateWrapModeE translateType,
        Action<SceneObject, float>? onTranslateOver
    )
    {
        Begin(TranslateE.Pos, null, onTranslateOver);
        _Speed = speed;
        _TargetPos = targetPos;
        _TranslateWrapModeE = translateType;
    }

    /// <summary>
    /// Chases a target, for ten seconds at most. If the target vanishes, the object stays where it is.
    /// </summary>
    public void Init(
        float speed,
        SceneNode? target,
        TranslateWrapModeE translateType,
        Action<SceneObject, float>? onTranslateOver
    )
    {
        Begin(TranslateE.Transform, target, onTranslateOver);
        _Speed = speed;
        _TranslateWrapModeE = translateType;
    }

    /// <summary>Flies along a quadratic Bezier curve whose end follows the target.</summary>
    public void Init(
        SceneNode target,
        Vector3 start,
        Vector3 mid,
        float duration,
        float delay,
        Action<SceneObject, float>? onTranslateOver
    )
    {
        Begin(TranslateE.Bezier, target, onTranslateOver);
        _StartTime += delay;
        _startPoint = start;
        _midPoint = mid;
        _duration = duration;
    }

    public void Run()
    {
        Node.LookAt(_TargetPos);
        Finish(Vector3.Distance(Node.Position, _TargetPos) / _Speed);
    }

    protected override void EachFrame()
    {
        float elapsed = Time.Now - _StartTime;
        switch (_TranslateType)
        {
            case TranslateE.Pos:
                FlyTowards(_TargetPos);
                break;
            case TranslateE.Transform when _Target != null:
                FlyTowards(_Target.Position);
                if (Vector3.Distance(Node.Position, _Target.Position) < ArrivalDistance || elapsed > LongestChase)
                    Finish(0f);
                break;
            case TranslateE.Bezier when _Target != null && elapsed > _duration:
                Finish(0f);
                break;
            case TranslateE.Bezier when _Target != null && elapsed > 0f:
                Node.Position = ActionProcess.GetBezierPoint(
                    _startPoint,
                    _midPoint,
                    _Target.Position,
                    elapsed / _duration
                );
                break;
        }
    }

    protected override void WhenDisabled()
    {
        Begin(TranslateE.None, null, null);
        Node.Position = Vector3.Zero;
    }

    private void Begin(TranslateE type, SceneNode? target, Action<SceneObject, float>? onTranslateOver)
    {
        _TranslateType = type;
        _Target = target;
        _StartTime = Time.Now;
        _onTranslateOver = onTranslateOver;
    }

    private void FlyTowards(Vector3 goal)
    {
        Node.LookAt(goal);
        Node.Position = Vector3.MoveTowards(Node.Position, goal, _Speed * Time.Delta);
    }

    /// <summary>Reporting again in each frame would restart the delay of the object's return for ever.</summary>
    private void Finish(float delay) => Interlocked.Exchange(ref _onTranslateOver, null)?.Invoke(Owner, delay);
}
