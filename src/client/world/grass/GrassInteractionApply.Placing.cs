// Where the texture lies: it is centred on the squares in which grass was bent lately.
public partial class GrassInteractionApply
{
    /// <summary>Seconds for which a square counts. It is a little longer than a full bend takes to fade.</summary>
    private const float BackUpTime = 2.3f;

    /// <summary>A square in texels, with the seconds that it has left.</summary>
    private readonly record struct BackUpPosData(Vector2Int pos, int r, float time)
    {
        public static BackUpPosData Around(Vector2 centre, float radius) =>
            new(
                new((int)MathF.Floor(centre.X + 0.5f), (int)MathF.Floor(centre.Y + 0.5f)),
                (int)MathF.Ceiling(radius),
                BackUpTime
            );

        public bool Covers(BackUpPosData other) => pos.X == other.pos.X && pos.Y == other.pos.Y && r >= other.r;
    }

    /// <summary>The newest square comes first.</summary>
    private readonly List<BackUpPosData> m_BackUpPos = [];

    /// <summary>The world x and z of the texture's corner.</summary>
    private Vector2Int m_CurBasePos;

    private void AddBackUpPosData(BackUpPosData square)
    {
        for (int i = m_BackUpPos.Count - 1; i >= 0; i--)
            if (square.Covers(m_BackUpPos[i]))
                m_BackUpPos.RemoveAt(i);
        m_BackUpPos.Insert(0, square);
    }

    /// <summary>Ages the squares and returns the new corner. The target's square always stays on the texture.</summary>
    private Vector2Int UpdateBackUpPosAndCalculateBasePos(BackUpPosData? target)
    {
        Vector2Int corner = UpdateBackUpPosAndCalculateArea(out Vector2Int min, out Vector2Int max)
            ? new((min.X + max.X - RT_Size) / 2, (min.Y + max.Y - RT_Size) / 2)
            : m_CurBasePos;
        return target is var (cell, r, _) ? new(Keep(corner.X, cell.X, r), Keep(corner.Y, cell.Y, r)) : corner;

        static int Keep(int corner, int cell, int r) => Maths.Clamp(corner, cell - (RT_Size - 2 - r), cell - (r + 1));
    }

    private bool UpdateBackUpPosAndCalculateArea(out Vector2Int min, out Vector2Int max)
    {
        min = new(int.MaxValue, int.MaxValue);
        max = new(int.MinValue, int.MinValue);
        float elapsed = MathF.Min(Time.Delta, 0.1f);
        for (int i = m_BackUpPos.Count - 1; i >= 0; i--)
        {
            var (pos, r, time) = m_BackUpPos[i];
            if (time <= elapsed)
            {
                m_BackUpPos.RemoveAt(i);
                continue;
            }
            m_BackUpPos[i] = new(pos, r, time - elapsed);
            min = new(Math.Min(min.X, pos.X - r), Math.Min(min.Y, pos.Y - r));
            max = new(Math.Max(max.X, pos.X + r), Math.Max(max.Y, pos.Y + r));
        }
        return m_BackUpPos.Count > 0;
    }
}
