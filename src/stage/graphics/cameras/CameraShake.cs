namespace Stage;

/// <summary>
/// Shakes its object, usually a camera. The offset is there only while the frame is drawn, so scripts that place the
/// camera never see it. Shakes run on unscaled time, add up, and always end within <see cref="LongestShake"/> seconds.
/// </summary>
public class CameraShake : ScriptComponent
{
    public const float LongestShake = 60f;

    private readonly List<Running> shakes = [];
    private (Vector3 Position, Quaternion Rotation)? rest;

    /// <summary>How many swings <see cref="Shake"/> makes.</summary>
    public int NumberOfShakes { get; set; } = 2;

    /// <summary>The share of <see cref="Distance"/> along each of the object's own axes.</summary>
    public Vector3 ShakeAmount { get; set; } = Vector3.One;

    /// <summary>The greatest turn about each axis, in degrees.</summary>
    public Vector3 RotationAmount { get; set; } = Vector3.One;
    public float Distance { get; set; } = 0.1f;

    /// <summary>
    /// The pace of the swings, in radians a second. A value up to 2 is taken as the seconds of one swing instead, which
    /// is how combat actions give it. Either way a swing lasts between 0.08 and 0.5 seconds.
    /// </summary>
    public float Speed { get; set; } = 50f;

    /// <summary>The share of its strength that the shake loses with each swing.</summary>
    public float Decay { get; set; } = 0.2f;

    /// <summary>Cut-scene clips set this. It has no effect, because the UI does not shake.</summary>
    public float GuiShakeModifier { get; set; } = 1f;

    /// <summary>The seconds that <see cref="ShakeByTime"/> lasts.</summary>
    public float ShakeTime { get; set; } = 0.5f;

    /// <summary>The second at which a shake by time begins to fade out.</summary>
    public float StartFadeTime { get; set; }

    public bool IsShaking => shakes.Count > 0;

    /// <summary>The seconds of one swing.</summary>
    private float Period => Limited(Speed <= 2f ? Speed : MathF.Tau / Speed, 0.08f, 0.5f);

    /// <summary>Starts a shake of <see cref="NumberOfShakes"/> swings with the present settings.</summary>
    /// <param name="completed">Called when the shake ends or the component goes off, but not on a cancel.</param>
    public void Shake(Action? completed = null)
    {
        float duration = Limited(Math.Max(NumberOfShakes, 1) * Period, 0f, LongestShake);
        Start(duration, duration - Period / 2, completed);
    }

    /// <summary>Starts a shake that lasts <see cref="ShakeTime"/>; see <see cref="Shake"/>.</summary>
    public void ShakeByTime(Action? completed = null)
    {
        float duration = Limited(ShakeTime, 0f, LongestShake);
        Start(duration, Limited(StartFadeTime, 0f, duration), completed);
    }

    public void CancelShake() => shakes.Clear();

    private void Start(float duration, float fadeFrom, Action? completed)
    {
        // Also a component that is off takes the shake: the next frame completes it.
        shakes.Add(
            new(ShakeAmount * Distance, RotationAmount, Period, Limited(Decay, 0f, 1f), duration, fadeFrom, completed)
        );
        StageHost.Current.Shakes.Add(this);
    }

    /// <summary>
    /// Advances the shakes and offsets the node. The callbacks of those that ended are added to the list.
    /// </summary>
    internal void Apply(float delta, List<Action> completed)
    {
        Vector3 move = Vector3.Zero;
        Vector3 turn = Vector3.Zero;
        for (int i = 0; i < shakes.Count; i++)
        {
            Running shake = shakes[i] = shakes[i] with { Age = shakes[i].Age + delta };
            if (shake.Age < shake.Duration && IsActiveAndEnabled)
            {
                move += Vector3.Scale(shake.Move, shake.Swing(0f));
                turn += Vector3.Scale(shake.Turn, shake.Swing(1.3f));
                continue;
            }
            shakes.RemoveAt(i--);
            if (shake.Completed is { } callback)
                completed.Add(callback);
        }
        if (!IsShaking || !float.IsFinite(move.SqrLength + turn.SqrLength))
            return;
        rest = (Node.LocalPosition, Node.LocalRotation);
        Node.LocalPosition += Node.LocalRotation * move;
        Node.LocalRotation *= Quaternion.Euler(turn);
    }

    internal void Restore()
    {
        if (rest is var (position, rotation) && !IsDestroyed)
        {
            Node.LocalPosition = position;
            Node.LocalRotation = rotation;
        }
        rest = null;
    }

    /// <summary>Clamps a value; NaN gives the lower bound.</summary>
    private static float Limited(float value, float least, float most) =>
        value > least ? MathF.Min(value, most) : least;

    private readonly record struct Running(
        Vector3 Move,
        Vector3 Turn,
        float Period,
        float Decay,
        float Duration,
        float FadeFrom,
        Action? Completed
    )
    {
        public float Age { get; init; }

        /// <summary>
        /// Each axis swings at a slightly different rate, so that the shake does not run along one line.
        /// </summary>
        public Vector3 Swing(float phase)
        {
            float swings = Age / Period;
            float fade = Age <= FadeFrom ? 1f : (Duration - Age) / (Duration - FadeFrom);
            float angle = swings * MathF.Tau + phase;
            Vector3 wave = new(MathF.Sin(angle), MathF.Sin(angle * 0.83f + 2f), MathF.Sin(angle * 1.19f + 4f));
            return wave * (fade * MathF.Pow(1f - Decay, MathF.Floor(swings)));
        }
    }
}
