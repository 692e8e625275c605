/*
 * Arranges children in a grid of equal cells whose column and row counts come from a fixed
 * constraint or from the room available. The measure passes turn cell counts into sizes, and
 * LayoutVertical turns each child's index into a column, a row and a position. Both rely on
 * Arranged, which the base MeasureHorizontal fills. Without a constraint the row count depends on
 * the current width, so the vertical passes must follow the horizontal ones.
 */
namespace Stage.UI;

/// <summary>Puts children into cells of one size.</summary>
public class GridLayout : LayoutGroup
{
    public enum GridCorner
    {
        UpperLeft,
        UpperRight,
        LowerLeft,
        LowerRight,
    }

    public enum GridAxis
    {
        Horizontal,
        Vertical,
    }

    public enum GridConstraint
    {
        Flexible,
        FixedColumnCount,
        FixedRowCount,
    }

    private GridCorner startCorner;
    private GridAxis startAxis;
    private Vector2 cellSize = new(100, 100);
    private Vector2 spacing;
    private GridConstraint constraint;
    private int constraintCount = 2;

    public GridCorner StartCorner
    {
        get => startCorner;
        set => Set(ref startCorner, value);
    }

    /// <summary>The axis that is filled first.</summary>
    public GridAxis StartAxis
    {
        get => startAxis;
        set => Set(ref startAxis, value);
    }
    public Vector2 CellSize
    {
        get => cellSize;
        set => Set(ref cellSize, value);
    }
    public Vector2 Spacing
    {
        get => spacing;
        set => Set(ref spacing, value);
    }
    public GridConstraint Constraint
    {
        get => constraint;
        set => Set(ref constraint, value);
    }
    public int ConstraintCount
    {
        get => constraintCount;
        set => Set(ref constraintCount, Math.Max(1, value));
    }

    /// <summary>
    /// Integer division that rounds up: 7 children in 3 columns give (7 + 2) / 3 = 3 rows. The
    /// divisor must be positive, which the ConstraintCount setter and Fitting ensure with a minimum
    /// of 1.
    /// </summary>
    private static int Ceil(int a, int b) => (a + b - 1) / b;

    public override void MeasureHorizontal()
    {
        base.MeasureHorizontal();
        int min = 1;
        // Without a constraint the grid can shrink to one column but prefers a near square: 10
        // children give 4 columns.
        int preferred = (int)MathF.Ceiling(MathF.Sqrt(Arranged.Count));
        if (constraint != GridConstraint.Flexible)
            min = preferred =
                constraint == GridConstraint.FixedColumnCount ? constraintCount : Ceil(Arranged.Count, constraintCount);
        SetMeasured(Padding.Horizontal + Length(0, min), Padding.Horizontal + Length(0, preferred), -1f, 0);
    }

    public override void MeasureVertical()
    {
        // In the flexible case Fitting reads the width that the horizontal pass has just set, so a
        // narrower grid reports more rows.
        int rows = constraint switch
        {
            GridConstraint.FixedColumnCount => Ceil(Arranged.Count, constraintCount),
            GridConstraint.FixedRowCount => constraintCount,
            _ => Ceil(Arranged.Count, Fitting(0)),
        };
        float height = Padding.Vertical + Length(1, rows);
        SetMeasured(height, height, -1f, 1);
    }

    /// <summary>
    /// Counts one gap fewer than cells: 3 cells of 100 with a spacing of 10 take 110 * 3 - 10 =
    /// 320.
    /// </summary>
    private float Length(int axis, int cells) => (cellSize[axis] + spacing[axis]) * cells - spacing[axis];

    private int Fitting(int axis)
    {
        float step = cellSize[axis] + spacing[axis];
        float room = RectNode!.Rect.Size[axis] - (axis == 0 ? Padding.Horizontal : Padding.Vertical);
        // The last cell needs no gap after it, so one spacing is added to the room: 320 fits (320
        // + 10) / 110 = 3 cells. The 0.001 keeps rounding errors from losing a cell. A step of
        // zero or less cannot be divided by and gives a huge count, halved so that the sum in Ceil
        // does not overflow.
        return step <= 0f ? int.MaxValue / 2 : Math.Max(1, (int)MathF.Floor((room + spacing[axis] + 0.001f) / step));
    }

    /// <summary>Sets only the sizes. Positions depend on both axes and are set in the vertical pass.</summary>
    public override void LayoutHorizontal()
    {
        foreach (RectNode child in Arranged)
        {
            child.DrivenBy = this;
            child.AnchorMin = child.AnchorMax = Vector2.Up;
            child.SizeDelta = cellSize;
        }
    }

    public override void LayoutVertical()
    {
        int count = Arranged.Count;
        // An empty grid must stop here, because Math.Clamp throws when its minimum of 1 exceeds a
        // count of 0.
        if (count == 0)
            return;
        int columns = constraint switch
        {
            GridConstraint.FixedColumnCount => constraintCount,
            GridConstraint.FixedRowCount => Ceil(count, constraintCount),
            _ => Fitting(0),
        };
        int rows = constraint switch
        {
            GridConstraint.FixedColumnCount => Ceil(count, constraintCount),
            GridConstraint.FixedRowCount => constraintCount,
            _ => Fitting(1),
        };
        // The number of children placed along the start axis before the next line begins.
        int perMain = startAxis == GridAxis.Horizontal ? columns : rows;
        // Counts occupied columns, not those that would fit, so that alignment moves the visible
        // block. With room for 4 columns, 3 children use 3.
        int usedColumns =
            startAxis == GridAxis.Horizontal
                ? Math.Clamp(columns, 1, count)
                : Math.Clamp(columns, 1, Ceil(count, perMain));
        int usedRows =
            startAxis == GridAxis.Horizontal ? Math.Clamp(rows, 1, Ceil(count, perMain)) : Math.Clamp(rows, 1, count);
        // Keeps the fixed rows in the block even if horizontal filling leaves one empty: 4
        // children in 3 rows fill 2 by 2, but the block stays 3 rows high.
        if (constraint == GridConstraint.FixedRowCount)
            usedRows = Math.Min(rows, count);
        Vector2 start = new(StartOffset(0, Length(0, usedColumns)), StartOffset(1, Length(1, usedRows)));
        bool fromRight = startCorner is GridCorner.UpperRight or GridCorner.LowerRight;
        bool fromBottom = startCorner is GridCorner.LowerLeft or GridCorner.LowerRight;
        // The start axis takes the remainder and the other axis the quotient. With 3 per line,
        // index 5 lands in column 2, row 1 when filling horizontally, and in column 1, row 2 when
        // filling vertically.
        for (int i = 0; i < count; i++)
        {
            (int column, int row) =
                startAxis == GridAxis.Horizontal ? (i % perMain, i / perMain) : (i / perMain, i % perMain);
            // Mirrors the index inside the used block, so child 0 of 3 used columns goes to column
            // 2.
            if (fromRight)
                column = usedColumns - 1 - column;
            if (fromBottom)
                row = usedRows - 1 - row;
            SetChildAlongAxis(Arranged[i], 0, start.X + (cellSize.X + spacing.X) * column, cellSize.X);
            SetChildAlongAxis(Arranged[i], 1, start.Y + (cellSize.Y + spacing.Y) * row, cellSize.Y);
        }
    }
}
