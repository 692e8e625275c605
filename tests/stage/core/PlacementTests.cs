/*
 * Checks how scene nodes work out world placement from position, rotation and scale through a
 * parent link. xUnit runs the constructor anew for each case, so tests begin with the same
 * unlinked pair: a parent at (1, 2, 3), turned 90 degrees about Y and scaled by 2, and a child at
 * (5, 0, 0). Computed vectors go through Near, which allows for float rounding.
 */
namespace Stage.Tests;

public sealed class PlacementTests : HostTest
{
    private readonly SceneNode parent;
    private readonly SceneNode child;

    public PlacementTests()
    {
        (parent, child) = (new SceneObject("parent").Node, new SceneObject("child").Node);
        parent.SetPositionAndRotation(new(1, 2, 3), Quaternion.Euler(0, 90, 0));
        parent.LocalScale = new(2, 2, 2);
        child.Position = new(5, 0, 0);
    }

    internal static void Near(Vector3 expected, Vector3 actual) =>
        Assert.True(Vector3.Distance(expected, actual) < 1e-4f, $"{actual} instead of {expected}");

    /// <summary>
    /// Without keepWorld the child's old values turn local: (5, 0, 0) doubles to (10, 0, 0), the
    /// parent's turn makes it (0, 0, -10), and adding (1, 2, 3) gives (1, 2, -7).
    /// </summary>
    [Theory]
    [InlineData(true, 5, 0, 0, 1)]
    [InlineData(false, 1, 2, -7, 2)]
    public void Reparenting_and_copying_keep_the_place_in_the_world_when_asked(
        bool keepWorld,
        float x,
        float y,
        float z,
        float scale
    )
    {
        SceneNode copy = StageObject.Instantiate(child, parent, keepWorld);
        child.SetParent(parent, keepWorld);
        foreach (SceneNode node in parent.Children)
        {
            Near(new(x, y, z), node.Position);
            Near(Vector3.One * scale, node.WorldScale);
        }
        child.SetAsFirstSibling();
        Assert.Equal((1, 3), (copy.SiblingIndex, child.HierarchyCount));
    }

    [Fact]
    public void A_copy_of_an_anchored_rectangle_lands_where_it_is_asked_to()
    {
        RectNode panel = parent.Owner.UseRectNode();
        RectNode corner = child.Owner.UseRectNode();
        corner.AnchorMin = corner.AnchorMax = Vector2.One;
        // The position asked for is a world position, so the anchors in the panel's far corner
        // must not shift it.
        Near(new(7, 8, 9), StageObject.Instantiate(corner, new Vector3(7, 8, 9), Quaternion.Identity, panel).Position);
    }

    [Fact]
    public void A_node_moves_and_turns_along_its_own_axes()
    {
        parent.Translate(0, 0, 1);
        // The step follows the turned forward axis, which is world X here, and ignores the scale
        // of 2.
        Near(new(2, 2, 3), parent.Position);
        parent.Rotate(Vector3.Right, 90);
        Near(new(0, -1, 0), parent.Forward);
        child.LookAt(new Vector3(0, 0, 0));
        // A target at the node's own position gives no direction, so the turn from the call before
        // must stay.
        child.LookAt(child.Position);
        Near(new(0, 270, 0), child.EulerAngles);
    }

    [Fact]
    public void Every_move_above_shows_below()
    {
        child.SetParent(parent, false);
        // The second pass proves that the flag rises again after it was cleared.
        for (int i = 0; i < 2; i++)
        {
            child.HasChanged = false;
            parent.Translate(Vector3.Up);
            Assert.True(child.HasChanged);
        }
        Vector3 before = child.TransformPoint(Vector3.Zero);
        // The owner gets another kind of node while it has a child, and a move made through that
        // node must still reach the child.
        parent.Owner.UseRectNode().Translate(Vector3.Up);
        Near(before + Vector3.Up, child.TransformPoint(Vector3.Zero));
    }

    [Fact]
    public void A_rotation_of_zeros_is_kept_and_spoils_nothing()
    {
        child.SetParent(parent, false);
        parent.LocalRotation = default;
        Assert.Equal(default, parent.LocalRotation);
        // The zero quaternion acts as no rotation: (5, 0, 0) * 2 + (1, 2, 3) = (11, 2, 3).
        Near(new(11, 2, 3), child.Position);
        Near(Vector3.Forward, child.Forward);
    }
}
