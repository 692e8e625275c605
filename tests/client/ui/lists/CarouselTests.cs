using Stage;
using Stage.UI;
using VQ.UI;

namespace Client.Tests;

public sealed class CarouselTests : ListTest
{
    private T Carousel<T>(int children, Action<T>? change = null, float spacing = 0, int hidden = -1)
        where T : CentringCarousel
    {
        ScrollView view = Scroller(200, 200, true);
        GridLayout grid = view.Content!.Owner.AddComponent<GridLayout>();
        grid.CellSize = new(200, 80);
        grid.Spacing = new(spacing, spacing);
        grid.Constraint = GridLayout.GridConstraint.FixedRowCount;
        grid.ConstraintCount = 1;
        for (int i = 0; i < children; i++)
            Box($"{i}", view.Content, 200, 80).SetActive(i != hidden);
        view.Owner.SetActive(false);
        T carousel = view.Owner.AddComponent<T>();
        change?.Invoke(carousel);
        view.Owner.SetActive(true);
        carousel.OnChildCenter = (child, index) => Heard.Add($"{child.Name} {index}");
        carousel.OnDragChildCenter = index => Heard.Add($"drag {index}");
        return carousel;
    }

    private static RectNode Content(CentringCarousel carousel) => carousel.GetComponent<ScrollView>()!.Content!;

    [Theory]
    [InlineData(5, 130, "1 1", 200)]
    [InlineData(5, 900, "0 0", 400)]
    [InlineData(4, -120, "2 2", -100)]
    public void A_released_drag_ends_at_the_nearest_child(int children, float at, string heard, float end)
    {
        VQ_UICenterOnChild carousel = Carousel<VQ_UICenterOnChild>(children);
        Content(carousel).AnchoredPosition = new(at, 0);
        carousel.OnEndDrag(Pointer());
        Assert.Equal([heard], Told());
        Frames(100);
        Assert.Equal(end, Content(carousel).AnchoredPosition.X);
    }

    [Fact]
    public void A_drag_tells_which_child_it_has_reached()
    {
        VQ_UICenterOnChild carousel = Carousel<VQ_UICenterOnChild>(7);
        carousel.ForceSetChild(2); // at 200
        foreach (float way in new[] { 50f, 260, 300, 500 })
        {
            Content(carousel).AnchoredPosition = new(200 - way, 0);
            carousel.OnDrag(Pointer());
        }
        Assert.Equal(["drag 3", "drag 4"], Told());
    }

    [Fact]
    public void Children_can_be_centred_by_index_and_other_indices_do_nothing()
    {
        VQ_UICenterOnChild carousel = Carousel<VQ_UICenterOnChild>(5);
        carousel.SetCenterChild(4);
        Frames(100);
        Assert.Equal(-400f, Content(carousel).AnchoredPosition.X);
        foreach (int index in new[] { -1, 7 })
        {
            carousel.SetCenterChild(index);
            carousel.ForceSetChild(index);
        }
        Frames(100);
        Assert.Equal(-400f, Content(carousel).AnchoredPosition.X);
        Assert.Equal(["4 4"], Told());
    }

    [Fact]
    public void The_bounded_carousel_leaves_hidden_children_out_and_stays_within_its_ends()
    {
        VQ_UIListViewCenterChild carousel = Carousel<VQ_UIListViewCenterChild>(
            4,
            c =>
            {
                c.isVertical = true;
                c.ignoreChildCount = true;
                c.offestCell = 1;
            },
            10,
            hidden: 1
        );
        RectNode content = Content(carousel);
        content.SizeDelta = new(200, 300);
        carousel.SetCenterChild(2); // the third place, 2 × 90
        Frames(100);
        Assert.Equal(180f, content.AnchoredPosition.Y);
        carousel.SetCenterChild(3); // no place is left for the last one
        Frames(100);
        Assert.Equal(180f, content.AnchoredPosition.Y);
        foreach (var (at, held) in new[] { (-50f, 0f), (5000f, 300 + 2 * 90) })
        {
            content.AnchoredPosition = new(0, at);
            carousel.OnDrag(Pointer());
            Frames(1);
            Assert.Equal(held, content.AnchoredPosition.Y);
        }
    }
}
