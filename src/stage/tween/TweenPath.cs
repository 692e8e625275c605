using Stage;

namespace Tweening;

public enum PathType
{
    Linear,
    CatmullRom,
    CubicBezier,
}

public enum PathMode
{
    Ignore,
    Full3D,
    TopDown2D,
    Sidescroller2D,
}

/// <summary>A path through waypoints, parameterized by arc length so that it is travelled at constant speed.</summary>
public sealed class TweenPath
{
    private readonly Vector3[] points;
    private readonly PathType type;
    private readonly float[] reached;
    private readonly int pieces;

    /// <param name="through">
    /// The first point is the start. For <see cref="PathType.CubicBezier"/> each further point is followed by
    /// the control points of the piece that leads to it.
    /// </param>
    /// <param name="resolution">Finer steps keep the speed more even round sharp bends.</param>
    public TweenPath(
        IReadOnlyList<Vector3> through,
        PathType type = PathType.CatmullRom,
        int resolution = 10,
        bool isClosed = false
    )
    {
        this.type = type;
        points =
            isClosed && type != PathType.CubicBezier && through.Count > 1 ? [.. through, through[0]] : [.. through];
        pieces = type == PathType.CubicBezier ? (points.Length - 1) / 3 : points.Length - 1;
        reached = new float[Math.Max(0, pieces) * (type == PathType.Linear ? 1 : 4 * Math.Max(1, resolution)) + 1];
        Vector3 last = points[0];
        for (int i = 1; i < reached.Length; i++)
        {
            Vector3 next = At((float)i / (reached.Length - 1));
            reached[i] = reached[i - 1] + Vector3.Distance(last, next);
            last = next;
        }
    }

    public float Length => reached[^1];

    /// <summary>Whether it leads from its last point back to its start.</summary>
    internal bool IsReversed { get; set; }

    /// <summary>
    /// The number of waypoints reached at this fraction of the path, not counting the starting point.
    /// </summary>
    public int PointsBefore(float share)
    {
        int count = 0;
        while (count < pieces && DistanceTo(count + 1) <= share * Length * 1.00001f)
            count++;
        return count;

        float DistanceTo(int point) =>
            IsReversed
                ? Length - reached[(pieces - point) * (reached.Length - 1) / pieces]
                : reached[point * (reached.Length - 1) / pieces];
    }

    /// <summary>The point at a fraction of the path. The fraction is clamped to the ends.</summary>
    public Vector3 Point(float share)
    {
        float distance = Maths.Clamp01(IsReversed ? 1f - share : share) * Length;
        if (Length <= 0f)
            return points[^1];
        int high = Array.BinarySearch(reached, distance);
        if (high < 0)
            high = ~high;
        if (high <= 0)
            return points[0];
        float within = (distance - reached[high - 1]) / MathF.Max(1e-9f, reached[high] - reached[high - 1]);
        return At((high - 1 + within) / (reached.Length - 1));
    }

    private Vector3 At(float share)
    {
        float along = share * pieces;
        int piece = Maths.Clamp((int)along, 0, pieces - 1);
        float t = along - piece;
        if (type == PathType.CubicBezier)
        {
            Vector3 from = points[Math.Max(0, piece * 3 - 2)];
            Vector3 to = points[piece * 3 + 1];
            Vector3 c = points[piece * 3 + 2];
            Vector3 d = points[piece * 3 + 3];
            float u = 1f - t;
            return from * (u * u * u) + c * (3f * u * u * t) + d * (3f * u * t * t) + to * (t * t * t);
        }
        Vector3 b = points[piece];
        Vector3 e = points[piece + 1];
        // A repeated point, such as a first waypoint equal to the start, must not make the spline loop.
        if (type == PathType.Linear || b == e)
            return b + (e - b) * t;
        // A closed path is as smooth at its first point as at the others.
        bool isClosed = points.Length > 2 && points[0] == points[^1];
        Vector3 before =
            piece > 0 ? points[piece - 1]
            : isClosed ? points[^2]
            : b + (b - e);
        Vector3 after =
            piece + 2 < points.Length ? points[piece + 2]
            : isClosed ? points[1]
            : e + (e - b);
        return 0.5f
            * (
                2f * b
                + (e - before) * t
                + (2f * before - 5f * b + 4f * e - after) * (t * t)
                + (3f * b - 3f * e + after - before) * (t * t * t)
            );
    }
}
