using Stage;
using Stage.UI;
using VQ.Chat;
using VQ.UI;

namespace Client.Tests;

/// <summary>The wheel menu, paired scroll views, and the chat list.</summary>
public sealed class CompanionTests : ListTest
{
    [Fact]
    public void Balls_roll_to_their_places_on_the_arc_and_a_drag_turns_the_wheel()
    {
        SceneObject parent = Box("balls", null, 100, 100);
        for (int i = 0; i < 12; i++)
            Box($"{i}", parent.Node, 10, 10);
        SceneObject owner = Box("wheel", null, 400, 400);
        owner.SetActive(false);
        VQ_UICircleView wheel = owner.AddComponent<VQ_UICircleView>();
        wheel.Parent = parent;
        owner.SetActive(true);
        wheel.StartCircle();
        Frames(60);
        float[] angles = [.. Enumerable.Range(0, 12).Select(i => Angle(11 - i))];
        for (int ball = 0; ball < 12; ball++)
            Assert.Equal(-6f * (4.5f + 2 - ball), angles[ball], 0.01f);

        Assert.True(wheel.CanDrag());
        Turn(90);
        Assert.Equal(0.15f * Maths.RadToDeg, Angle(11) - angles[0], 0.01f);
        Turn(1800); // no further than brings the first ball into view
        Assert.InRange(Angle(11), -29, -22);

        void Turn(float up)
        {
            Stage.UIEvents.PointerEventData pointer = Pointer();
            pointer.Delta = new(0, up);
            wheel.OnDrag(pointer);
            Frames(30);
        }
        float Angle(int child)
        {
            Vector3 at = parent.Node.GetChild(child).LocalPosition;
            return MathF.Atan2(at.Y, at.X + 500) * Maths.RadToDeg;
        }
    }

    [Theory]
    [InlineData(70, true)] // not far enough
    [InlineData(100, false)]
    public void Pulling_beyond_the_end_shows_the_other_list(float pull, bool stays)
    {
        ScrollView mine = Scroller(300, 300);
        ScrollView other = Scroller(300, 300);
        VQ_ScollViewSpliter splitter = mine.Owner.AddComponent<VQ_ScollViewSpliter>();
        splitter.m_direction = VQ_ScollViewSpliter.ShowDirection.OnBottom;
        splitter.m_otherScrollRect = other;
        splitter.m_showOnStart = true;
        other.Content!.SizeDelta = new(300, 900);
        other.VerticalNormalizedPosition = 0;
        mine.Movement = ScrollView.MovementType.Unrestricted;
        Frames(1);
        splitter.OnBeginDrag(Pointer());
        mine.Content!.AnchoredPosition += new Vector2(10, pull);
        splitter.OnEndDrag(Pointer());
        Assert.Equal((stays, !stays), (mine.Viewport!.Owner.ActiveSelf, other.Viewport!.Owner.ActiveSelf));
        if (!stays)
            Assert.Equal(1f, other.VerticalNormalizedPosition, 0.001f);
    }

    [Fact]
    public void Joined_lists_follow_the_one_that_was_dragged_last()
    {
        VQ_UIListViewLoop a = List<VQ_UIListViewLoop>(300, 300, new(100, 100));
        VQ_UIListViewLoop b = List<VQ_UIListViewLoop>(300, 300, new(100, 50));
        SceneObject owner = new("joint");
        owner.SetActive(false);
        VQ_ListViewBridgeJoint joint = owner.AddComponent<VQ_ListViewBridgeJoint>();
        (joint.listViewA, joint.listViewB) = (a, b);
        owner.SetActive(true);
        for (int i = 0; i < 50; i++)
        {
            a.AddData(i);
            b.AddData(i);
        }
        Frames(2);
        foreach (var (leads, follows, at) in new[] { (a, b, 0.25f), (b, a, 0.75f) })
        {
            leads.OnDrag(Pointer());
            leads.ScrollValue = at;
            Frames(1);
            Assert.Equal(at, follows.ScrollValue, 0.001f);
        }
    }

    private readonly List<object?> messages = [];
    private readonly List<int> heights = [];

    private VQ_InfiniteScrollHelper Chat(int count)
    {
        ScrollView view = Scroller(300, 300);
        view.Movement = ScrollView.MovementType.Elastic;
        VQ_InfiniteScroll chat = view.Owner.AddComponent<VQ_InfiniteScroll>();
        VQ_InfiniteScrollHelper helper = view.Owner.AddComponent<VQ_InfiniteScrollHelper>();
        helper.Scroll = chat;
        chat.ItemSpacing = 10;
        chat.TopPadding = 20;
        chat.Prefab = SceneObject.Detached("message", true);
        chat.OnHeight += (_, index) => heights[index];
        chat.OnFill += (who, index, item) =>
        {
            Assert.Equal(helper, who);
            item.Name = $"{messages[index]}";
        };
        chat.OnPull += (_, direction) => Heard.Add($"{direction}");
        for (int i = 0; i < count; i++)
        {
            messages.Add(i);
            heights.Add(30 + i % 7 * 10);
        }
        helper.InitData(messages, heights); // before its first frame, as when a view opens
        Frames(1);
        return helper;
    }

    /// <summary>Each message on the screen with its distance from the upper edge.</summary>
    private static Dictionary<string, float> OnScreen(VQ_InfiniteScrollHelper chat) =>
        chat.GetComponent<ScrollView>()!
            .Content!.Children.Where(c => c.Owner.ActiveSelf)
            .ToDictionary(
                c => c.Owner.Name,
                c => MathF.Round(chat.Node.Position.Y + 150 - c.Position.Y - ((RectNode)c).Rect.YMax)
            );

    [Fact]
    public void Messages_on_the_screen_stay_in_place_when_others_come_or_go()
    {
        VQ_InfiniteScrollHelper chat = Chat(200);
        Assert.Equal((5, 20f, 60f), (OnScreen(chat).Count, OnScreen(chat)["0"], OnScreen(chat)["1"]));
        ScrollView view = chat.GetComponent<ScrollView>()!;
        view.VerticalNormalizedPosition = 0.5f;
        Frames(1);
        Dictionary<string, float> before = OnScreen(chat);
        chat.AddItem(0, "old", 80);
        chat.AddItem(2, "new", 80);
        chat.RemoveItem(5);
        Frames(3);
        Assert.Equal(before, OnScreen(chat));
        Assert.Equal((201, "old", "new"), (messages.Count, chat.GetItem(0), chat.GetItem(200)));

        string gone = before.Keys.ElementAt(2);
        chat.RemoveItem(messages.FindIndex(m => $"{m}" == gone));
        chat.RemoveItem(-1);
        chat.RemoveItem(200);
        Frames(1);
        Assert.DoesNotContain(gone, OnScreen(chat).Keys);
        chat.ModifyItem(messages.FindIndex(m => $"{m}" == before.Keys.ElementAt(1)), "other");
        Assert.Contains("other", OnScreen(chat).Keys);
    }

    [Fact]
    public void Filling_a_message_may_remove_another()
    {
        VQ_InfiniteScrollHelper chat = Chat(20);
        chat.Scroll!.OnFill += (_, index, _) =>
        {
            if (index == 17 && messages.Count == 20)
                chat.RemoveItem(19);
        };
        chat.GetComponent<ScrollView>()!.VerticalNormalizedPosition = 0;
        Frames(60);
        Assert.Equal("18", OnScreen(chat).MaxBy(message => message.Value).Key);
        Assert.DoesNotContain(Log, line => line.Kind == LogKind.Exception);
    }

    [Fact]
    public void Pulling_past_an_end_asks_for_more_once()
    {
        VQ_InfiniteScrollHelper chat = Chat(50);
        Frames(1);
        Drag(0, -300);
        Frames(60);
        Assert.Equal(["Top"], Told());
        Drag(0, -60); // too short
        Frames(60);
        chat.GetComponent<ScrollView>()!.VerticalNormalizedPosition = 0;
        Drag(0, 300);
        Assert.Equal(["Bottom"], Told());
    }
}
