namespace Stage.UI;

/// <summary>Computes the part of a unit square that a radial fill covers, as clockwise convex polygons.</summary>
internal static class RadialFill
{
    public static IEnumerable<Vector2[]> Parts(Image.FillMethod method, int origin, float amount, bool clockwise)
    {
        // The centre, start angle and total sweep, in degrees counter-clockwise from the right.
        (Vector2 centre, float start, float sweep) = method switch
        {
            Image.FillMethod.Radial90 => origin switch
            {
                0 => (new Vector2(0, 0), 90f, 90f),
                1 => (new(0, 1), 0f, 90f),
                2 => (new(1, 1), 270f, 90f),
                _ => (new(1, 0), 180f, 90f),
            },
            Image.FillMethod.Radial180 => origin switch
            {
                0 => (new Vector2(0.5f, 0), 180f, 180f),
                1 => (new(0, 0.5f), 90f, 180f),
                2 => (new(0.5f, 1), 0f, 180f),
                _ => (new(1, 0.5f), 270f, 180f),
            },
            _ => (
                new Vector2(0.5f, 0.5f),
                origin switch
                {
                    0 => 270f,
                    1 => 0f,
                    2 => 90f,
                    _ => 180f,
                },
                360f
            ),
        };
        // Angles are measured in a space where each quadrant is square, so that corners are at multiples of 45 degrees.
        Vector2 quarter =
            method != Image.FillMethod.Radial180 ? Vector2.One
            : origin % 2 == 0 ? new(0.5f, 1f)
            : new(1f, 0.5f);
        if (!clockwise && sweep < 360f)
            start -= sweep;
        float from = 0f;
        float to = amount * sweep;
        // Cut at the directions of the corners, so that every piece is a triangle with a straight outer edge.
        List<float> cuts = [from];
        foreach (Vector2 corner in new Vector2[] { new(0, 0), new(0, 1), new(1, 1), new(1, 0) })
        {
            Vector2 d = new((corner.X - centre.X) / quarter.X, (corner.Y - centre.Y) / quarter.Y);
            if (d.SqrLength == 0f)
                continue;
            float angle = MathF.Atan2(d.Y, d.X) * Maths.RadToDeg;
            float at = Maths.Repeat(clockwise ? start - angle : angle - start, 360f);
            if (at > from + 0.01f && at < to - 0.01f)
                cuts.Add(at);
        }
        cuts.Add(to);
        cuts.Sort();
        for (int i = 1; i < cuts.Count; i++)
        {
            Vector2 a = Edge(cuts[i - 1]);
            Vector2 b = Edge(cuts[i]);
            yield return clockwise ? [centre, a, b] : [centre, b, a];
        }

        Vector2 Edge(float turned)
        {
            float angle = (clockwise ? start - turned : start + turned) * Maths.DegToRad;
            Vector2 d = new Vector2(MathF.Cos(angle), MathF.Sin(angle)) * quarter;
            float reach = float.MaxValue;
            for (int axis = 0; axis < 2; axis++)
                if (MathF.Abs(d[axis]) > 1e-5f)
                    reach = MathF.Min(reach, ((d[axis] > 0f ? 1f : 0f) - centre[axis]) / d[axis]);
            Vector2 at = centre + d * MathF.Max(0f, reach);
            return new(Maths.Clamp01(at.X), Maths.Clamp01(at.Y));
        }
    }
}
