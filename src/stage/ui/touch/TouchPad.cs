using Stage;

namespace Touching;

/// <summary>
/// A surface to stroke, as for turning a camera. Its value is the finger's way in this frame, in the pad's units times
/// <see cref="Sensitivity"/>; the move starts when the finger first stirs.
/// </summary>
public sealed class TouchPad : TouchControl
{
    private Vector2 last;

    public float Sensitivity { get; set; } = 1f;

    private protected override bool IsWay => true;

    private protected override void WhenTouched(Vector2 place) => last = place;

    private protected override Vector2? Measure(Vector2? place)
    {
        if (place is not { } now || (now == last && !IsMoving))
            return null;
        Vector2 way = now - last;
        last = now;
        return way * Sensitivity;
    }
}
