namespace Stage.Navigation;

/// <summary>
/// Straightens the stair-stepped outlines of regions, so that walls get their true direction. A border between two
/// regions comes out the same for both.
/// </summary>
internal static class OutlineSimplifier
{
    /// <summary>In cells. Shorter edges may be the flat side of something round.</summary>
    private const int StraightWallLength = 8;

    public static List<OutlineCorner>[] Simplify(List<OutlineCorner>[] exact, float tolerance)
    {
        if (tolerance == 0f)
            return exact;

        // An outline that would cross itself stays exact, and its neighbours must then keep their side of it too.
        var result = new List<OutlineCorner>[exact.Length];
        bool[] staysExact = new bool[exact.Length];
        Queue<int> open = new(Enumerable.Range(0, exact.Length));
        while (open.TryDequeue(out int region))
        {
            if (staysExact[region])
                continue;
            result[region] = Simplify(exact[region], tolerance, staysExact);
            if (IsSimple(result[region]))
                continue;
            staysExact[region] = true;
            result[region] = exact[region];
            foreach (int neighbour in exact[region].Select(corner => corner.Neighbour).Distinct())
                if (neighbour >= 0)
                    open.Enqueue(neighbour);
        }
        return result;
    }

    private static List<OutlineCorner> Simplify(List<OutlineCorner> outline, float tolerance, bool[] staysExact)
    {
        int count = outline.Count;
        List<int> joints = [.. Enumerable.Range(0, count).Where(IsJoint)];
        if (joints.Count == 0)
            joints = [0, Enumerable.Range(0, count).MaxBy(i => At(i).SqrDistance(At(0)))];

        bool[] keeps = new bool[count];
        for (int i = 0; i < joints.Count; i++)
        {
            int from = joints[i];
            int to = i + 1 < joints.Count ? joints[i + 1] : joints[0] + count;
            int neighbour = At(from).Neighbour;
            bool isExact = neighbour >= 0 && staysExact[neighbour];
            for (int corner = from; corner < (isExact ? to : from + 1); corner++)
                keeps[corner % count] = true;
            // Both regions go through a border in the same direction, so that ties are decided alike.
            if ((At(from).X, At(from).Z).CompareTo((At(to).X, At(to).Z)) < 0)
                Split(from, to, 1);
            else
                Split(to, from, -1);
        }
        return [.. outline.Where((_, i) => keeps[i])];

        OutlineCorner At(int i) => outline[(i + count) % count];

        bool IsJoint(int i) => At(i).Neighbour != At(i - 1).Neighbour || IsStraightWall(i) || IsStraightWall(i - 1);

        // A long edge at which the outline turns the same way twice is no stair step, but a wall along the grid.
        bool IsStraightWall(int i) =>
            At(i).Neighbour < 0
            && At(i).SqrDistance(At(i + 1)) >= StraightWallLength * StraightWallLength
            && (long)OutlineCorner.Turn(At(i - 1), At(i), At(i + 1)) * OutlineCorner.Turn(At(i), At(i + 1), At(i + 2))
                > 0;

        // Keeps the corner that strays farthest from the segment, and goes on with both halves (Douglas-Peucker).
        void Split(int from, int to, int step)
        {
            Vector2 start = new(At(from).X, At(from).Z);
            Vector2 end = new(At(to).X, At(to).Z);
            var (farthest, most) = (-1, tolerance);
            for (int i = from + step; i != to; i += step)
            {
                Vector2 corner = new(At(i).X, At(i).Z);
                float distance = Vector2.Distance(corner, Planar.ClosestOnSegment(corner, start, end));
                if (distance > most)
                    (farthest, most) = (i, distance);
            }
            if (farthest < 0)
                return;
            keeps[farthest % count] = true;
            Split(from, farthest, step);
            Split(farthest, to, step);
        }
    }

    /// <summary>True if the polygon is counter-clockwise and neither crosses nor touches itself.</summary>
    private static bool IsSimple(List<OutlineCorner> polygon)
    {
        long area = 0;
        for (int i = 0; i < polygon.Count; i++)
        {
            OutlineCorner a = polygon[i];
            OutlineCorner b = polygon[(i + 1) % polygon.Count];
            area += OutlineCorner.Turn(polygon[0], a, b);
            for (int j = 0; j < polygon.Count; j++)
            {
                if (j == i || j == (i + 1) % polygon.Count)
                    continue;
                OutlineCorner c = polygon[j];
                OutlineCorner d = polygon[(j + 1) % polygon.Count];
                bool touches =
                    OutlineCorner.Turn(a, b, c) == 0
                    && Math.Max(c.SqrDistance(a), c.SqrDistance(b)) <= a.SqrDistance(b);
                if (touches || (Separates(a, b, c, d) && Separates(c, d, a, b)))
                    return false;
            }
        }
        return area > 0;
    }

    private static bool Separates(OutlineCorner from, OutlineCorner to, OutlineCorner a, OutlineCorner b) =>
        (long)OutlineCorner.Turn(from, to, a) * OutlineCorner.Turn(from, to, b) < 0;
}
