using Stage;
using Stage.Navigation;

namespace Packer;

/// <summary>One change of a terrain: a hill, a level place, a road or a shore.</summary>
[Serializable]
internal sealed class TerrainStroke
{
    /// <summary>The metres of height over which a shore's paint fades in.</summary>
    private const float ShoreFade = 0.3f;

    /// <summary>The centre of a hill that adds <see cref="Height"/>. A negative height makes a hollow.</summary>
    public Vector2? Hill { get; set; }

    /// <summary>The centre of a round place that is levelled to <see cref="Height"/>.</summary>
    public Vector2? Flat { get; set; }

    /// <summary>The points of a road. It follows the ground lengthwise and is level across.</summary>
    public Vector2[]? Road { get; set; }

    /// <summary>The height below which all ground is painted, as for a beach.</summary>
    public float? Shore { get; set; }
    public float Radius { get; set; } = 10f;
    public float Width { get; set; } = 4f;
    public float Height { get; set; }

    /// <summary>The layer to paint, counted from 0, or null to leave the paint alone.</summary>
    public int? Layer { get; set; }

    public static float Smooth(float share)
    {
        share = Maths.Clamp01(share);
        return share * share * (3f - 2f * share);
    }

    /// <summary>Returns this stroke with its positions and its level counted from a corner.</summary>
    public TerrainStroke From(Vector3 corner)
    {
        Vector2 shift = new(corner.X, corner.Z);
        TerrainStroke moved = (TerrainStroke)MemberwiseClone();
        moved.Hill = Hill - shift;
        moved.Flat = Flat - shift;
        moved.Road = Road?.Select(point => point - shift).ToArray();
        moved.Shore = Shore - corner.Y;
        moved.Height = Flat is null ? Height : Height - corner.Y;
        return moved;
    }

    /// <param name="ground">The terrain of these heights.</param>
    public void Apply(TerrainData ground, Vector2[] points, float[] heights, Vector4[] paint)
    {
        if ((Hill, Flat, Road, Shore, Layer) is (null, null, null, { } top, { } sand))
        {
            for (int i = 0; i < points.Length; i++)
                paint[i] = Vector4.Lerp(Pure(sand), paint[i], Smooth((heights[i] - top) / ShoreFade + 1f));
            return;
        }
        Vector2[] line = (Hill, Flat, Road, Shore) switch
        {
            ({ } centre, null, null, null) => [centre, centre],
            (null, { } centre, null, null) => [centre, centre],
            (null, null, { Length: > 1 }, null) => Road,
            _ => throw new ArgumentException(
                "A stroke has one of \"Hill\", \"Flat\", a \"Road\" of two or more points and a \"Shore\" with a \"Layer\"."
            ),
        };
        float reach = Road is null ? Radius : Width / 2f;
        if (!(reach > 0f))
            throw new ArgumentException("A stroke's \"Radius\" or \"Width\" is positive.");

        float fade = 2f * MathF.Max(ground.CellSize.X, ground.CellSize.Y);
        float margin = (Hill is null ? 2f * reach : reach) + fade;
        var (left, right) = (line.Min(point => point.X) - margin, line.Max(point => point.X) + margin);
        var (near, far) = (line.Min(point => point.Y) - margin, line.Max(point => point.Y) + margin);
        // A road reads the ground that it changes, so all its levels are found before the first height changes.
        List<(int Point, float Distance, float Level)> reached = [];
        foreach (int i in PointsWithin(ground, left, right, near, far))
        {
            if (points[i].X < left || points[i].X > right || points[i].Y < near || points[i].Y > far)
                continue;
            float distance = DistanceTo(line, points[i]);
            bool isOnRoad = Road is not null && distance < 2f * reach + fade;
            reached.Add((i, distance, isOnRoad ? RoadHeight(ground, points[i]) : Height));
        }
        foreach (var (i, distance, level) in reached)
        {
            if (Hill is not null)
                heights[i] += Height * Smooth(1f - distance / reach);
            else if (distance < 2f * reach + fade)
                heights[i] = Maths.Lerp(level, heights[i], Smooth((distance - reach) / (reach + fade)));
            if (Layer is { } layer)
                paint[i] = Vector4.Lerp(Pure(layer), paint[i], Smooth((distance - reach) / fade + 0.5f));
        }
    }

    /// <summary>Returns the samples of all cells that this rectangle touches.</summary>
    private static IEnumerable<int> PointsWithin(TerrainData ground, float left, float right, float near, float far)
    {
        var (firstX, lastX) = Range(left, right, ground.CellSize.X);
        var (firstZ, lastZ) = Range(near, far, ground.CellSize.Y);
        for (int z = firstZ; z <= lastZ; z++)
        for (int x = firstX; x <= lastX; x++)
            yield return z * (ground.Cells + 1) + x;

        (int, int) Range(float from, float to, float cell) => (Index(from / cell), Index(to / cell + 1f));
        int Index(float sample) => (int)Maths.Clamp(sample, 0f, ground.Cells);
    }

    private static Vector4 Pure(int layer)
    {
        Vector4 shares = Vector4.Zero;
        shares[layer] = 1f;
        return shares;
    }

    private static float DistanceTo(Vector2[] line, Vector2 point)
    {
        float least = float.MaxValue;
        for (int i = 1; i < line.Length; i++)
            least = MathF.Min(least, Vector2.Distance(point, Planar.ClosestOnSegment(point, line[i - 1], line[i])));
        return least;
    }

    /// <summary>
    /// The ground's height on the middle of the road. Near segments are blended, or bends would get a step.
    /// </summary>
    private float RoadHeight(TerrainData ground, Vector2 point)
    {
        var (sum, weights) = (0.0, 0.0);
        for (int i = 1; i < Road!.Length; i++)
        {
            Vector2 middle = Planar.ClosestOnSegment(point, Road[i - 1], Road[i]);
            double weight = Math.Pow((middle - point).SqrLength + 0.01, -3);
            sum += weight * ground.GetInterpolatedHeight(middle.X / ground.Size.X, middle.Y / ground.Size.Z);
            weights += weight;
        }
        return (float)(sum / weights);
    }
}
