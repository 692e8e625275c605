namespace Stage.Navigation;

/// <summary>Triangulates a simple counter-clockwise polygon by clipping ears, the shortest diagonal first.</summary>
internal static class EarClipper
{
    private const int NoEar = int.MaxValue;

    /// <summary>Returns the triangles as indices of corners. Collinear corners are kept as vertices.</summary>
    public static List<(int A, int B, int C)> Triangulate(List<OutlineCorner> polygon)
    {
        int count = polygon.Count;
        int[] next = [.. Enumerable.Range(0, count).Select(i => (i + 1) % count)];
        int[] previous = [.. Enumerable.Range(0, count).Select(i => (i + count - 1) % count)];
        int[] diagonals = [.. Enumerable.Range(0, count).Select(Diagonal)];
        List<(int, int, int)> triangles = new(count - 2);
        while (triangles.Count < count - 2 && diagonals.Min() is not NoEar and var shortest)
        {
            int ear = Array.IndexOf(diagonals, shortest);
            var (before, after) = (previous[ear], next[ear]);
            triangles.Add((before, ear, after));
            next[before] = after;
            previous[after] = before;
            diagonals[ear] = NoEar;
            diagonals[before] = Diagonal(before);
            diagonals[after] = Diagonal(after);
        }
        return triangles;

        // The squared length of the diagonal that cuts this corner off.
        int Diagonal(int corner)
        {
            var (a, b, c) = (polygon[previous[corner]], polygon[corner], polygon[next[corner]]);
            if (OutlineCorner.Turn(a, b, c) <= 0)
                return NoEar;
            for (int i = next[next[corner]]; i != previous[corner]; i = next[i])
                if (
                    OutlineCorner.Turn(c, a, polygon[i]) >= 0
                    && OutlineCorner.Turn(a, b, polygon[i]) >= 0
                    && OutlineCorner.Turn(b, c, polygon[i]) >= 0
                )
                    return NoEar;
            return a.SqrDistance(c);
        }
    }
}
