using System.Diagnostics;
using System.Runtime.InteropServices;
using SDL;
using Stage;
using Stage.UI;
using Stage.UIEvents;

namespace Stage.Tests;

/// <summary>Tests input end to end, from window events to controls.</summary>
public sealed partial class WindowInputDrawnTests : DrawnTest
{
    private readonly SceneObject canvas;
    private readonly InputField field;
    private readonly Text label;

    public WindowInputDrawnTests()
        : base(400, 300)
    {
        canvas = new("Canvas", typeof(Canvas), typeof(GraphicRaycaster), typeof(EventSystem));
        field = Add<Image>(canvas, 0, 0, 200, 40).Owner.AddComponent<InputField>();
        label = Add<Text>(field.Owner, 5, 0, 190, 40);
        label.Font = Font.Default;
        label.FontSize = 20;
        label.Color = Color.Black;
        field.TextComponent = label;
    }

    /// <summary>Adds a control. Its position is measured from the upper left, as in the window system.</summary>
    private static T Add<T>(SceneObject parent, float x, float y, float width, float height)
        where T : Component
    {
        RectNode rect = (RectNode)new SceneObject(typeof(T).Name, typeof(RectNode)).Node;
        rect.SetParent(parent.Node, false);
        rect.SetInsetAndSizeFromParentEdge(RectNode.Edge.Left, x, width);
        rect.SetInsetAndSizeFromParentEdge(RectNode.Edge.Top, y, height);
        return rect.Owner.AddComponent<T>();
    }

    private unsafe void Send(SDL_EventType kind, ReadOnlySpan<byte> utf8)
    {
        fixed (byte* text = utf8)
        {
            SDL_Event e = default;
            e.type = (uint)kind;
            if (kind == SDL_EventType.SDL_EVENT_TEXT_EDITING)
                e.edit.text = text;
            else
                e.text.text = text;
            Assert.True(SDL3.SDL_PushEvent(&e));
            Host.Step();
        }
    }

    [Fact]
    public void Composed_text_shows_at_the_caret_and_counts_once_it_is_finished()
    {
        List<string> changes = [];
        field.TextValue = "<>";
        field.OnValueChanged.AddListener(changes.Add);
        field.ActivateInputField();
        field.CaretPosition = 1;
        Frames(2);
        Send(SDL_EventType.SDL_EVENT_TEXT_EDITING, "ni hao"u8);
        Assert.Equal(("<ni hao>", "<>"), (label.TextValue, field.TextValue));
        Shot();
        Send(SDL_EventType.SDL_EVENT_TEXT_EDITING, "\0"u8);
        Send(SDL_EventType.SDL_EVENT_TEXT_INPUT, "你好"u8);
        Send(SDL_EventType.SDL_EVENT_TEXT_EDITING, "ma"u8);
        field.DeactivateInputField();
        Assert.Equal(["<你好>"], changes);
        Assert.Equal(("<你好>", ""), (label.TextValue, Input.CompositionString));
    }

    [Fact]
    public void Half_typed_text_does_not_outlast_a_change_of_windows()
    {
        field.ActivateInputField();
        Frames(2);
        Send(SDL_EventType.SDL_EVENT_TEXT_EDITING, "ni"u8);
        Assert.Equal("ni", label.TextValue);
        Send(SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST, ""u8);
        Assert.Equal("", label.TextValue);
    }

    /// <summary>Moves the display's real pointer, so it must have the display to itself.</summary>
    [Fact]
    public unsafe void The_window_systems_clicks_drags_wheel_keys_and_sizes_arrive()
    {
        Assert.SkipUnless(
            Environment.GetEnvironmentVariable("REAL_INPUT") == "1",
            "needs xdotool and a display of its own"
        );
        ScrollView list = Add<Image>(canvas, 0, 50, 200, 200).Owner.AddComponent<ScrollView>();
        list.Content = Add<Image>(list.Owner, 0, 0, 200, 1000).RectNode;
        list.Horizontal = false;
        list.Inertia = false;
        list.Owner.AddComponent<RectMask>();
        Button button = Add<Image>(list.Content!.Owner, 0, 0, 200, 200).Owner.AddComponent<Button>();
        int clicks = 0;
        button.OnClick.AddListener(() => clicks++);
        float top = list.Content.AnchoredPosition.Y;
        Frames(2);
        long window = SDL3.SDL_GetNumberProperty(WindowProperties(), "SDL.window.x11.window", 0);

        Do($"windowfocus {window} mousemove -w {window} 100 150 click 1", () => clicks == 1);
        Do(
            $"mousedown 1 sleep 0.1 mousemove -w {window} 100 130 sleep 0.1 mousemove -w {window} 100 80 sleep 0.1 mouseup 1",
            () => list.Content.AnchoredPosition.Y == top + 50f && !list.IsDragging
        );
        Do("click 5", () => list.Content.AnchoredPosition.Y == top + 50f + list.ScrollSensitivity);
        Do($"mousemove -w {window} 100 20 click 1", () => field.IsFocused);
        Do("type Hello", () => field.TextValue == "Hello");
        Do("key BackSpace shift+Left ctrl+x Home ctrl+v Return", () => field.TextValue == "lHel" && !field.IsFocused);
        Do(
            $"windowsize {window} 640 480",
            () => canvas.GetComponent<Canvas>()!.PixelRect.Size == new Vector2(640, 480)
        );
        Do($"mousemove -w {window} 100 100 click 1", () => clicks == 2);
    }

    private static unsafe SDL_PropertiesID WindowProperties()
    {
        int count;
        SDL_Window** windows = SDL3.SDL_GetWindows(&count);
        SDL_PropertiesID properties = SDL3.SDL_GetWindowProperties(windows[0]);
        SDL3.SDL_free(windows);
        return properties;
    }

    private void Do(string what, Func<bool> arrived)
    {
        using Process tool = Process.Start("xdotool", what);
        StepUntil(() => tool.HasExited && arrived(), what);
    }

    /// <summary>Plugs in a game pad that the program itself plays.</summary>
    private static unsafe SDL_JoystickID PlugIn()
    {
        SDL_VirtualJoystickDesc pad = new()
        {
            version = (uint)sizeof(SDL_VirtualJoystickDesc),
            type = (ushort)SDL_JoystickType.SDL_JOYSTICK_TYPE_GAMEPAD,
            naxes = 6,
            nbuttons = 15,
        };
        return SDL3.SDL_AttachVirtualJoystick(&pad);
    }

    [Fact]
    public unsafe void A_game_pad_comes_and_goes_while_the_game_runs()
    {
        SDL_JoystickID first = PlugIn();
        SDL_JoystickID second = PlugIn();
        Frames(2);
        Assert.Equal(2, Input.PadNames.Length);
        SDL3.SDL_DetachVirtualJoystick(first);
        Frames(2);
        SDL_Joystick* joystick = SDL3.SDL_GetJoystickFromID(second);
        SDL3.SDL_SetJoystickVirtualButton(joystick, (int)SDL_GamepadButton.SDL_GAMEPAD_BUTTON_DPAD_UP, true);
        SDL3.SDL_SetJoystickVirtualAxis(joystick, (int)SDL_GamepadAxis.SDL_GAMEPAD_AXIS_LEFTY, short.MinValue);
        SDL3.SDL_SetJoystickVirtualAxis(joystick, (int)SDL_GamepadAxis.SDL_GAMEPAD_AXIS_RIGHT_TRIGGER, short.MaxValue);
        Frames(8);
        Assert.Equal(
            (true, 1f, 1f),
            (Input.GetKey(KeyCode.Pad2Up), Input.GetAxis("Vertical"), Input.GetAxis("Pad 2 Right Trigger"))
        );
        float y;
        SDL3.SDL_GetMouseState(null, &y);
        Assert.Equal(Host.Graphics.Height - Input.MousePosition.Y, y, 10f); // the pointer follows in the next frame
        Send(SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST, ""u8);
        Assert.Equal(0f, Input.GetAxis("Vertical"));
        Send(SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED, ""u8);
        Assert.Equal(1f, Input.GetAxis("Vertical"));
        for (int i = 0; i < 2; i++) // a hand moves on
        {
            SDL3.SDL_WarpMouseInWindow(null, 300 + i, 200);
            Frames(8);
        }
        Assert.Equal(new Vector3(301, Host.Graphics.Height - 200, 0), Input.MousePosition); // while the stick still points
        SDL3.SDL_DetachVirtualJoystick(second);
        Frames(2);
        Assert.Equal((false, 0), (Input.GetKey(KeyCode.PadUp), Input.PadNames.Length));
        SDL_JoystickID third = PlugIn();
        Frames(2);
        Assert.Single(Input.PadNames);
        SDL3.SDL_DetachVirtualJoystick(third);
    }

    /// <summary>Another program that asks for copied text may close its window before the answer arrives.</summary>
    [Fact]
    public void The_game_outlives_a_window_that_the_X_server_does_not_know()
    {
        nint display = SDL3.SDL_GetPointerProperty(WindowProperties(), "SDL.window.x11.display", 0);
        Assert.SkipUnless(display != 0, "needs an X server");
        XDestroyWindow(display, 1); // answered with error 3, BadWindow
        XSync(display, 0);
        Host.Step();
        Assert.Contains(Log, line => line.Text.EndsWith("error 3.", StringComparison.Ordinal));
    }

    [LibraryImport("libX11.so.6")]
    private static partial int XDestroyWindow(nint display, nint window);

    [LibraryImport("libX11.so.6")]
    private static partial int XSync(nint display, int discard);

    [Fact]
    public void A_minimised_window_draws_nothing_while_the_game_goes_on()
    {
        int drawn = 0;
        int ended = 0;
        Host.Graphics.FrameBegins += _ => drawn++;
        Host.FrameEnded += () => ended++;
        Send(SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED, ""u8);
        Frames(2);
        Assert.Equal((0, 3), (drawn, ended));
        Send(SDL_EventType.SDL_EVENT_WINDOW_RESTORED, ""u8);
        Assert.Equal((1, 4), (drawn, ended));
    }
}
