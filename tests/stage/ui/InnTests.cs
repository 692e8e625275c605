/*
 * Plays one long session in a window loaded from content and checks what is in view, selected and
 * clicked. Open instantiates the window, fills its lists and attaches the listeners; Play then
 * runs replay commands by object name, while Mouse feeds the pointer directly where a position
 * matters. The steps build on one another: scroll positions, the open tab and the number of chat
 * lines carry over, so moving a step changes what later checks find.
 */
using Stage;
using Stage.UI;
using Stage.UIEvents;
using Tweening;

namespace Stage.Tests;

/// <summary>
/// One screen of a game, from the content in the folder "inn": a window that pops up, with tabs, long lists and a chat
/// in three languages. A player uses it by finger, mouse and keys. It is only drawn if KEEP_PICTURES names a folder.
/// </summary>
public sealed class InnTests() : HostTest(Content, size: IsDrawn ? (1280, 720) : null)
{
    /// <summary>
    /// An empty value and the word "new" also count as not drawn. The base class then gets no size,
    /// and Play takes no pictures.
    /// </summary>
    private static bool IsDrawn => Environment.GetEnvironmentVariable("KEEP_PICTURES") is { Length: > 0 } and not "new";
    private static readonly string Content = PackedContent.Of("content/boot/fonts", "tests/stage/ui/inn");

    private static readonly string[] Talk =
    [
        "Mira: Good evening! Is there still a room for three tired travellers who have walked all the way from the northern harbour?",
        "掌柜：晚上好！楼上还有一间朝南的大房间，热水和晚饭马上就准备好，请各位先坐下来休息一会儿，喝一杯热茶。",
        "ปราณี: สวัสดีค่ะ คืนนี้มีห้องว่างอยู่สองห้อง น้ำอุ่นกำลังจะพร้อมแล้ว เชิญนั่งพักผ่อนและดื่มชาร้อนก่อนนะคะ เดี๋ยวอาหารเย็นจะตามมา",
    ];

    private SceneObject inn = null!;
    /// <summary>
    /// Names of the guests whose buttons were clicked, in order, which shows both that a click
    /// arrived and that a drag caused none.
    /// </summary>
    private readonly List<string> greeted = [];

    private RectNode Part(string path) => (RectNode)SceneObject.Find(path)!.Node;

    private static SceneObject Add(string template, SceneNode list, string text)
    {
        SceneObject made = StageObject.Instantiate(PackagedResources.Load<SceneObject>("inn/" + template)!, list);
        made.GetComponentInChildren<Text>(true)!.TextValue = text;
        made.Name = $"{template} {list.ChildCount}";
        return made;
    }

    private void Open()
    {
        new SceneObject("Camera").AddComponent<Camera>();
        new SceneObject("Events").AddComponent<EventSystem>();
        inn = StageObject.Instantiate(PackagedResources.Load<SceneObject>("inn/Inn")!);
        SceneNode window = inn.Node.Find("Window")!;
        SceneNode chat = window.Find("Pages/Chat")!;
        SceneNode lines = chat.Find("Lines/Content")!;
        ScrollView talk = chat.Find("Lines")!.GetComponent<ScrollView>()!;
        InputField say = chat.Find("Say")!.GetComponent<InputField>()!;
        // Position 0 is the bottom of the list, so a new line brings the end of the chat back into
        // view.
        void Say(string words)
        {
            Add("Line", lines, words);
            talk.VerticalNormalizedPosition = 0f;
        }
        for (int i = 0; i < 12; i++)
            Say(Talk[i % 3]);
        SceneNode guests = window.Find("Pages/Guests/Names/Content")!;
        for (int i = 1; i <= 200; i++)
        {
            SceneObject guest = Add("Guest", guests, $"Guest {i}");
            // The variable is declared inside the loop, so each listener keeps its own guest.
            guest.GetComponent<Button>()!.OnClick.AddListener(() => greeted.Add(guest.Name));
        }
        window
            .Find("Pages/Booking/Room")!
            .GetComponent<Dropdown>()!
            .AddOptions([.. Enumerable.Range(1, 30).Select(i => $"Room {i} 号房 ห้อง")]);

        inn.Node.Find("Enter")!
            .GetComponent<Button>()!
            .OnClick.AddListener(() =>
            {
                window.Owner.SetActive(true);
                // The window grows from nothing, and a click needs it at its place: the frames at
                // the end of Play give the tween time to finish.
                window.LocalScale = Vector3.Zero;
                window.TweenScale(1f, 0.2f);
            });
        window.Find("Close")!.GetComponent<Button>()!.OnClick.AddListener(() => window.Owner.SetActive(false));
        // Shared by the button and the Return key. Empty text adds no line, so a second call
        // straight after a first does nothing.
        void Send()
        {
            if (say.TextValue.Length > 0)
                Say("Me: " + say.TextValue);
            say.TextValue = "";
        }
        chat.Find("Send")!.GetComponent<Button>()!.OnClick.AddListener(Send);
        // Editing can also end because the player clicks elsewhere, and that must not send the
        // text.
        say.OnEndEdit.AddListener(_ =>
        {
            if (Input.GetKeyDown(KeyCode.Return))
                Send();
        });
    }

    private void Play(params string[] lines)
    {
        InputReplay replay = InputReplay.Parse(lines.Select(line => "0 " + line));
        for (int i = 0; !replay.IsDone; i++)
        {
            // A command waits until its object exists. The limit turns a wrong name into a failure
            // that tells the command, instead of an endless loop.
            Assert.True(i < 200, $"{replay.Pending} has no object");
            replay.Step();
            Frames(1);
        }
        Frames(12);
        if (IsDrawn)
            Shot();
    }

    /// <summary>Whether the whole object shows in the list around it.</summary>
    private static bool IsInView(string name)
    {
        SceneObject found = SceneObject.Find(name)!;
        // The nearest list above the object is the measure, so the object must lie inside a
        // ScrollView.
        Rect list = UiTest.WorldRect(found.GetComponentInParent<ScrollView>()!.Owner);
        Rect own = UiTest.WorldRect(found);
        // Only the vertical edges count, with 2 units of tolerance for rounding.
        return own.Y >= list.Y - 2f && own.YMax <= list.YMax + 2f;
    }

    /// <summary>
    /// Passes over the first child unmeasured and throws if no other is wholly in view. IsInView
    /// looks the child up again by name, so names must be unique in the scene.
    /// </summary>
    private static string FirstInView(string content) =>
        SceneObject.Find(content)!.Node.Children.Select(child => child.Name).Skip(1).First(IsInView);

    private static SceneObject? Selected => EventSystem.Current!.SelectedObject;

    [Theory]
    [InlineData(1280, 720)]
    [InlineData(800, 600)]
    [InlineData(1600, 720)]
    public void A_player_uses_a_window_with_lists_and_a_chat(int width, int height)
    {
        // The size is set before the window exists, so its first layout already uses it.
        Host.Graphics.Resize(width, height);
        Open();
        Frames(1);

        // By finger.
        Play("click Enter");
        Assert.True(IsInView("Line 12"), "the chat opens at its last line");
        Play("drag 0,-200 0.2 Lines");
        // The drag begins on a guest's button but must not click it, so only "Guest 12" is
        // greeted.
        Play("click People", "drag 0,200 0.2 Guest 5", "click Guest 12");
        Assert.Equal(["Guest 12"], greeted);
        Play("click Rooms", "click Room", "drag 0,150 0.4 Dropdown List");
        // The list may still glide after the drag. An entry chosen too early could have moved away
        // before the click.
        Frames(50);
        string room = FirstInView("Dropdown List/Content");
        Play("click " + room);
        // The entry's object name contains its option text, which the closed dropdown must now
        // show.
        Assert.Contains(Part("Room").GetComponent<Dropdown>()!.CaptionText!.TextValue, room);
        Play("click Close");
        Play("click Enter");
        Play("click Talk", "click Say", "text 你好 สวัสดี", "click Send");
        Assert.True(IsInView("Line 13"));

        // By mouse: the bar to the middle, a notch of the wheel, and a guest who lights up below the pointer.
        Play("click People");
        Vector2 bar = UiTest.WorldRect(SceneObject.Find("Names/Bar/Handle")!).Center;
        float middle = UiTest.WorldRect(SceneObject.Find("Names")!).Center.Y;
        // Press, move and release each take a frame of their own, so the handle is dragged and not
        // just clicked. With its centre at the middle of the list, the position must be one half.
        Mouse(bar, true);
        Mouse(new(bar.X, middle), true);
        Mouse(new(bar.X, middle), false);
        Assert.Equal(0.5f, Part("Names").GetComponent<ScrollView>()!.VerticalNormalizedPosition, 0.01f);
        Host.Input.FeedWheel(new(0f, -1f));
        Frames(1);
        string guest = FirstInView("Names/Content");
        Vector2 at = UiTest.WorldRect(SceneObject.Find(guest)!).Center;
        Mouse(at, false);
        Frames(10);
        // The pointer only rests on the guest here, without a press, so the changed tint comes
        // from hovering.
        Assert.NotEqual(Color.White, Part(guest).GetComponent<Image>()!.Renderer.Tint);
        Mouse(at, true);
        Mouse(at, false);
        Assert.Equal(guest, greeted[^1]);

        // By keys.
        Part("Talk").GetComponent<Toggle>()!.Select();
        Play(["key RightArrow", .. Enumerable.Repeat("key DownArrow", 13)]);
        Assert.True(IsInView(Selected!.Name), Selected.Name);
        Play("key Return");
        Assert.Equal(Selected.Name, greeted[^1]);
        Play("click Talk", "click Say", "text 晚安", "key Return");
        Assert.True(IsInView("Line 14"));

        // The lock keeps other users of the log out during the check. Nothing may have been logged
        // in the whole session.
        lock (Log)
            Assert.Empty(Log);
    }

    private void Mouse(Vector2 at, bool isDown)
    {
        Host.Input.FeedMousePosition(at);
        Host.Input.FeedMouseButton(0, isDown);
        Frames(1);
    }
}
