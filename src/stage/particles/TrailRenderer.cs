using Stage.Graphics;

namespace Stage;

public enum TrailAlignment
{
    /// <summary>The trail turns towards the camera, like the tail of a missile.</summary>
    View,

    /// <summary>The trail is the surface that the object's y axis sweeps, like the arc of a blade.</summary>
    Local,
}

/// <summary>
/// Draws a fading ribbon behind its object. Colours, widths and the texture's u run from 0 at the object to 1 at the
/// tail. Disabling it clears the trail, so a pooled effect draws no streak from where it was last used.
/// </summary>
public sealed class TrailRenderer : EffectRenderer
{
    private const int MaxPoints = 4096;

    /// <param name="StartsStrip">True if there is a gap between this point and the one before.</param>
    private readonly record struct Point(Vector3 Position, Vector3 Axis, double Time, bool StartsStrip);

    /// <summary>Oldest first. While the trail is emitting, the last point follows the object.</summary>
    private readonly List<Point> points = [];
    private bool hasHead;
    private double now;

    /// <summary>The seconds after which a point of the trail disappears.</summary>
    public float Lifetime { get; set; } = 0.5f;

    /// <summary>How far the object must move before another point is recorded.</summary>
    public float MinDistance { get; set; } = 0.1f;

    /// <summary>In world units, from the object to the tail.</summary>
    public ParticleAmount Width = 0.5f;
    public Gradient ColorGradient
    {
        get;
        set => field = value ?? new();
    } = new();
    public TrailAlignment Alignment { get; set; }

    /// <summary>
    /// The quads between two points. More than one rounds off movements that are fast for the frame rate.
    /// </summary>
    public int Subdivisions
    {
        get;
        set => field = Math.Clamp(value, 1, 16);
    } = 1;

    /// <summary>While false, the trail fades but does not grow.</summary>
    public bool Emitting { get; set; } = true;
    public int PositionCount => points.Count;

    /// <summary>Returns a point in world space; the oldest has index 0.</summary>
    public Vector3 GetPosition(int index) => points[index].Position;

    public void Clear()
    {
        points.Clear();
        hasHead = false;
    }

    public override Bounds Bounds
    {
        get
        {
            Bounds bounds = new(points.Count == 0 ? Node.Position : points[0].Position, Vector3.Zero);
            foreach (Point point in points)
                bounds.Encapsulate(point.Position);
            // A spline can overshoot its points a little.
            bounds.Extents = bounds.Extents * 1.2f + Vector3.One * (Width.Peak * 0.5f);
            return bounds;
        }
    }

    public override void Build(DynamicGeometry geometry, Camera? camera)
    {
        float length = 0f;
        for (int i = 1; i < points.Count; i++)
            length += SegmentLength(i);
        if (!(length > 0f))
            return;
        Ribbon ribbon = new(geometry);
        float behind = 0f;
        bool startsStrip = true;
        for (int i = points.Count - 1; i > 0; i--)
        {
            float segment = SegmentLength(i);
            if (points[i].StartsStrip)
            {
                ribbon.Break();
                startsStrip = true;
            }
            if (!(segment > 0f))
                continue;
            for (int step = startsStrip ? 0 : 1; step <= Subdivisions; step++)
            {
                float t = (float)step / Subdivisions;
                AddSection(ref ribbon, i, t, (behind + segment * t) / length, camera);
            }
            startsStrip = false;
            behind += segment;
        }
    }

    internal void RunFrame()
    {
        now += Time.Delta;
        if (Emitting)
            Record();
        else
            hasHead = false;
        Expire();
    }

    protected override void WhenCreated()
    {
        if (SharedMaterials.Length == 0)
            SharedMaterial = StageHost.Current.Graphics.BuiltIn.Sprite;
    }

    private protected override void Joined()
    {
        base.Joined();
        StageHost.Current.Particles.Trails.Add(this);
    }

    private protected override void Left()
    {
        base.Left();
        StageHost.Current.Particles.Trails.Remove(this);
        Clear();
    }

    private void Record()
    {
        Point head = new(Node.Position, Node.Up, now, false);
        if (!hasHead)
        {
            points.Add(head with { StartsStrip = true });
            points.Add(head);
        }
        else if (SegmentLength(points.Count - 1) >= MathF.Max(MinDistance, 1e-4f))
            points.Add(head);
        else
        {
            // While the object rests with no trail left, its anchor point does not age. The trail then starts at full
            // length when the object moves again.
            if (points.Count == 2 && SegmentLength(1) == 0f)
                points[^2] = points[^2] with { Time = points[^1].Time };
            points[^1] = head;
        }
        hasHead = true;
    }

    /// <summary>Removes old points, and pulls the tail along its segment so that it shrinks smoothly.</summary>
    private void Expire()
    {
        double limit = now - (Lifetime > 0f ? Lifetime : 0f);
        int expired = Math.Max(0, points.Count - MaxPoints);
        while (expired + 1 < points.Count && points[expired + 1].Time <= limit)
            expired++;
        points.RemoveRange(0, expired);
        if (points.Count < 2)
        {
            Clear();
            return;
        }
        var (tail, next) = (points[0], points[1]);
        if (tail.Time >= limit)
            return;
        float t = (float)((limit - tail.Time) / (next.Time - tail.Time));
        points[0] = new(
            Vector3.Lerp(tail.Position, next.Position, t),
            Vector3.Lerp(tail.Axis, next.Axis, t),
            limit,
            true
        );
    }

    /// <summary>
    /// Returns the length of the segment that ends at a point. A blade that turns in place also has length.
    /// </summary>
    private float SegmentLength(int end)
    {
        var (from, to) = (points[end - 1], points[end]);
        if (to.StartsStrip)
            return 0f;
        float turn = Alignment == TrailAlignment.Local ? Vector3.Distance(from.Axis, to.Axis) : 0f;
        return Vector3.Distance(from.Position, to.Position) + turn * MathF.Abs(Width.Max) * 0.5f;
    }

    /// <summary>Adds the cross-section at a fraction of the way from a point to the next older one.</summary>
    private void AddSection(ref Ribbon ribbon, int index, float t, float alongTrail, Camera? camera)
    {
        var (from, to) = (points[index], points[index - 1]);
        Point before = index + 1 < points.Count && !points[index + 1].StartsStrip ? points[index + 1] : from;
        Point after = index >= 2 && !to.StartsStrip ? points[index - 2] : to;
        var (position, direction) = Spline(before.Position, from.Position, to.Position, after.Position, t);
        Vector3 across =
            Alignment == TrailAlignment.Local
                ? Spline(before.Axis, from.Axis, to.Axis, after.Axis, t).Value.Normalized
                : Ribbon.Across(position, direction, camera);

        // Age counts as well as distance, so that a trail also fades once its object has stopped emitting.
        float age = (float)(now - double.Lerp(from.Time, to.Time, t)) / Lifetime;
        float fraction = MathF.Max(alongTrail, Maths.Clamp01(age));
        ribbon.Add(position, across * Width.Evaluate(fraction), ColorGradient.Evaluate(fraction), fraction);
    }

    /// <summary>
    /// Evaluates a cubic curve from b to c. Its tangents are as long as the chord, so that it makes no loop where a
    /// short segment follows a long one.
    /// </summary>
    private static (Vector3 Value, Vector3 Tangent) Spline(Vector3 a, Vector3 b, Vector3 c, Vector3 d, float t)
    {
        Vector3 chord = c - b;
        Vector3 start = (c - a).Normalized * chord.Length;
        Vector3 end = (d - b).Normalized * chord.Length;
        Vector3 square = chord * 3f - start * 2f - end;
        Vector3 cube = start + end - chord * 2f;
        return (b + (start + (square + cube * t) * t) * t, start + (square * 2f + cube * (3f * t)) * t);
    }
}
