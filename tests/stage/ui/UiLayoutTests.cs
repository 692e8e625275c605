/*
 * Checks where rectangles end up: from anchors and offsets, under a new parent, under a canvas
 * scaler, and inside rows, columns, grids and fitters. Each test builds boxes on a canvas of 1280
 * by 720, runs a frame so that the layout is done, and compares world rectangles whose Y grows
 * upwards. The last test forces the layout instead and runs no frame.
 */
using Stage.UI;

namespace Stage.Tests;

public sealed class UiLayoutTests : UiTest
{
    [Fact]
    public void Anchors_pivot_and_offsets_agree_on_where_a_rectangle_lies()
    {
        RectNode rect = (RectNode)Box("box", null, 0, 0, 10, 10).Node;
        (rect.AnchorMin, rect.AnchorMax) = (new(0.25f, 0f), new(0.75f, 1f));
        (rect.OffsetMin, rect.OffsetMax) = (new(10, 20), new(-30, -40));
        // Left is 0.25 * 1280 + 10 = 330 and right 0.75 * 1280 - 30 = 930, a width of 600. Bottom
        // is 20 and top 720 - 40 = 680, a height of 660.
        Assert.Equal(new Rect(330, 20, 600, 660), WorldRect(rect.Owner));
        rect.Pivot = new(0, 1);
        rect.SetSizeWithCurrentAnchors(RectNode.Axis.Horizontal, 100);
        Assert.Equal(100, rect.Rect.Width);
        // The anchors span half the canvas, 640, and SizeDelta is the size beyond that span: 100 -
        // 640 = -540.
        Assert.Equal(640 - 540, rect.SizeDelta.X + 640);
    }

    [Fact]
    public void A_new_parent_keeps_the_place_in_the_world_or_the_local_values()
    {
        SceneObject a = Box("a", null, 100, 100, 400, 400);
        SceneObject b = Box("b", null, 600, 50, 200, 200);
        SceneObject child = Box("child", a, 10, 10, 50, 50);
        // Keeps the place in the world by default, so the child stays at 110 although b begins at
        // 600.
        child.Node.SetParent(b.Node);
        Assert.Equal(new Rect(110, 110, 50, 50), WorldRect(child));
        child.Node.SetParent(a.Node);
        // The local position (10, 10) is kept instead and now counts from b: 600 + 10 and 50 + 10.
        child.Node.SetParent(b.Node, keepWorld: false);
        Assert.Equal(new Rect(610, 60, 50, 50), WorldRect(child));
    }

    [Theory]
    [InlineData(0f, 1.6f)] // the width decides
    [InlineData(1f, 1.2f)]
    public void The_scaler_matches_width_or_height(float match, float expected)
    {
        CanvasScaler scaler = Canvas.Owner.AddComponent<CanvasScaler>();
        scaler.UiScaleMode = CanvasScaler.ScaleMode.ScaleWithScreenSize;
        scaler.ReferenceResolution = new(800, 600);
        scaler.MatchWidthOrHeight = match;
        Frames(1);
        // By width 1280 / 800 = 1.6, by height 720 / 600 = 1.2. The canvas gets smaller in its own
        // units by the same factor, while its world rectangle still fills the screen.
        Assert.Equal(expected, Canvas.ScaleFactor, 3);
        Assert.Equal(1280 / expected, ((RectNode)Canvas.Node).Rect.Width, 2);
        Assert.Equal(new Rect(0, 0, 1280, 720), WorldRect(Canvas.Owner));
    }

    /// <summary>
    /// Without set the children stay bare boxes of 50 by 20: the ?. also skips its arguments, so no
    /// LayoutElement is added.
    /// </summary>
    private SceneObject[] Children(SceneObject parent, int count, Action<LayoutElement, int>? set = null)
    {
        SceneObject[] made = new SceneObject[count];
        for (int i = 0; i < count; i++)
        {
            made[i] = Box($"child {i}", parent, 0, 0, 50, 20);
            set?.Invoke(made[i].AddComponent<LayoutElement>(), i);
        }
        return made;
    }

    [Fact]
    public void A_row_gives_preferred_sizes_first_and_shares_the_rest()
    {
        SceneObject box = Box("row", null, 0, 0, 500, 100);
        HorizontalLayout row = box.AddComponent<HorizontalLayout>();
        // Left, right, top, bottom: the children stand 15 above the lower edge and are 100 - 5 -
        // 15 = 80 high.
        row.Padding = new(10, 20, 5, 15);
        row.Spacing = 10;
        row.ChildControlWidth = true;
        row.ChildControlHeight = true;
        // Switched off so that the flexible width of 0 on the first child counts and it gets no
        // share of the rest.
        row.ChildForceExpandWidth = false;
        SceneObject[] children = Children(box, 3, (e, i) => (e.PreferredWidth, e.FlexibleWidth) = (100, i));
        Frames(1);
        // 500 - 30 padding - 20 spacing - 300 = 150 left, in three shares.
        Assert.Equal([new(10, 15, 100, 80), new(120, 15, 150, 80), new(280, 15, 200, 80)], children.Select(WorldRect));
        ((RectNode)box.Node).SetSizeWithCurrentAnchors(RectNode.Axis.Horizontal, 200);
        Frames(1);
        // 200 - 30 - 20 leaves 150 for three children that prefer 300 together, so each shrinks to
        // 50.
        Assert.Equal(50, WorldRect(children[0]).Width);
    }

    [Theory]
    [InlineData(TextAnchor.UpperLeft, 0, 80)]
    [InlineData(TextAnchor.MiddleCenter, 75, 50)]
    [InlineData(TextAnchor.LowerRight, 150, 20)]
    public void A_column_that_only_places_its_children_follows_the_alignment(TextAnchor alignment, float x, float y)
    {
        SceneObject box = Box("column", null, 0, 0, 200, 100);
        VerticalLayout column = box.AddComponent<VerticalLayout>();
        column.ChildAlignment = alignment;
        column.ChildForceExpandWidth = false;
        column.ChildForceExpandHeight = false;
        SceneObject[] children = Children(box, 2);
        Frames(1);
        // Two children of 20 make a block 40 high in a column of 100. Centred it spans 30 to 70,
        // so the first, on top, begins at 50; horizontally (200 - 50) / 2 = 75.
        Assert.Equal(new Rect(x, y, 50, 20), WorldRect(children[0]));
        Assert.Equal(new Rect(x, y - 20, 50, 20), WorldRect(children[1]));
    }

    [Fact]
    public void A_grid_fills_rows_and_its_fitter_takes_the_size_of_the_content()
    {
        SceneObject box = Box("grid", null, 0, 0, 10, 10);
        GridLayout grid = box.AddComponent<GridLayout>();
        grid.CellSize = new(40, 30);
        grid.Spacing = new(5, 10);
        grid.Constraint = GridLayout.GridConstraint.FixedColumnCount;
        grid.ConstraintCount = 3;
        ContentFitter fitter = box.AddComponent<ContentFitter>();
        fitter.HorizontalFit = fitter.VerticalFit = ContentFitter.FitMode.PreferredSize;
        SceneObject[] children = Children(box, 7);
        Frames(1);
        // Seven cells in three columns need three rows: 3 * 40 + 2 * 5 = 130 wide and 3 * 30 + 2 *
        // 10 = 110 high.
        Assert.Equal(new Vector2(130, 110), ((RectNode)box.Node).Rect.Size);
        Vector2 top = WorldRect(box).Min + new Vector2(0, 110);
        // Child 4 is the second cell of the second row: 40 + 5 to the right, and its lower edge 30
        // + 10 + 30 = 70 below the top.
        Assert.Equal(top + new Vector2(45, -70), WorldRect(children[4]).Min);
        // An inactive child takes no cell, so six remain in two rows: 30 + 10 + 30 = 70.
        children[0].SetActive(false);
        Frames(1);
        Assert.Equal(70, ((RectNode)box.Node).Rect.Height);
    }

    [Fact]
    public void A_row_closes_up_when_a_bare_child_shrinks_or_goes()
    {
        HorizontalLayout row = Box<HorizontalLayout>("row", null, 0, 0, 500, 100);
        row.ChildForceExpandWidth = false;
        SceneObject first = Box("first", row.Owner, 0, 0, 100, 100);
        SceneObject second = Box("second", row.Owner, 0, 0, 100, 100);
        Frames(1);
        ((RectNode)first.Node).SizeDelta = new(40, 100);
        Frames(1);
        Assert.Equal(40f, WorldRect(second).X);
        StageObject.Destroy(first);
        Frames(2);
        Assert.Equal(0f, WorldRect(second).X);
    }

    [Fact]
    public void A_forced_rebuild_settles_nested_fitters_at_once()
    {
        VerticalLayout outer = Box<VerticalLayout>("outer", null, 0, 0, 100, 10);
        SceneObject inner = Box("inner", outer.Owner, 0, 0, 100, 10);
        inner.AddComponent<VerticalLayout>();
        Box("row", inner, 0, 0, 100, 60);
        Box("row", inner, 0, 0, 100, 70);
        foreach (SceneObject box in (SceneObject[])[outer.Owner, inner])
            box.AddComponent<ContentFitter>().VerticalFit = ContentFitter.FitMode.PreferredSize;
        // The outer height depends on the inner fitter, so the inner box has to be settled first,
        // all in this one call: 60 + 70 = 130.
        LayoutRebuilder.ForceRebuildImmediate(outer.RectNode!);
        Assert.Equal(130f, outer.RectNode!.Rect.Height);
    }
}
