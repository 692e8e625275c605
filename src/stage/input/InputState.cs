namespace Stage;

/// <summary>
/// The keys, mouse, touches and game pads of one frame. The window or a replay feeds it events, which become visible in
/// the next frame. Positions are in pixels from the lower left corner.
/// </summary>
public sealed class InputState
{
    private const float TapSeconds = 0.4f;
    private const float TapDistance = 40f;
    private const int MouseFinger = int.MaxValue;

    /// <summary>How far a pad's stick moves the mouse in a second, as a share of the screen's height.</summary>
    private const float PadPointerSpeed = 1.5f;

    /// <summary>The notches that a pad's stick turns the wheel in a second.</summary>
    private const float PadWheelSpeed = 12f;

    /// <summary>A frame that loaded a scene must not throw the mouse to the edge of the screen. In seconds.</summary>
    private const float LongestPadStep = 0.1f;

    /// <summary>How far a stick that nobody touches may wander.</summary>
    private const float StickNoise = 0.1f;

    private abstract record InputEvent;

    private sealed record Key(KeyCode Code, bool Down, KeyModifiers Modifiers) : InputEvent;

    private sealed record Finger(int Id, Vector2 Position, TouchPhase Phase) : InputEvent;

    private sealed record MouseButton(int Button, bool Down) : InputEvent;

    private sealed record MouseMove(Vector2 Position) : InputEvent;

    private sealed record MouseLeave : InputEvent;

    private sealed record Wheel(Vector2 Delta) : InputEvent;

    private sealed record Text(string Entered) : InputEvent;

    private sealed record Composition(string Pending) : InputEvent;

    private sealed record PadLink(int Pad, string Name) : InputEvent;

    private sealed record PadMove(int Pad, PadAxis Axis, float Value) : InputEvent;

    private readonly Lock gate = new();
    private readonly Queue<InputEvent> queued = new();
    private readonly HashSet<KeyCode> held = [];
    private readonly HashSet<KeyCode> pressed = [];
    private readonly HashSet<KeyCode> released = [];
    private readonly List<Contact> contacts = [];
    private readonly List<Touch> pointers = [];
    private readonly List<Touch> touches = [];
    private readonly List<TypedEvent> typed = [];

    /// <summary>The game pad's button that holds the left mouse button, or None.</summary>
    private KeyCode mouseHolder;

    /// <summary>
    /// Where the pads' sticks were when the mouse was last moved by hand, or null once a stick has moved since. A worn
    /// stick never rests, and would otherwise keep the mouse from its player.
    /// </summary>
    private (Vector2 Left, Vector2 Right)? sticksBehindMouse;
    private (float At, Vector2 Position, int Count) lastTap = (float.NegativeInfinity, default, 0);
    private Vector2? mouseBefore;
    private TextRequest? entry;
    private int requests;

    /// <summary>
    /// A finger on the screen. It reports one phase per frame, so its further events stay queued until the next frame.
    /// </summary>
    private sealed class Contact
    {
        public int Source;
        public int Id;
        public int TapCount;
        public Vector2 Position;
        public Vector2 Previous;
        public TouchPhase Phase;
        public bool ChangedThisFrame;

        public bool IsOver => Phase is TouchPhase.Ended or TouchPhase.Canceled;
    }

    /// <summary>
    /// Queues a key press or release. A held key sends repeated presses. A button of any game pad counts as the first
    /// pad's.
    /// </summary>
    public void FeedKey(KeyCode key, bool down, KeyModifiers modifiers = KeyModifiers.None) =>
        Feed(new Key(key, down, modifiers));

    /// <summary>The buttons are 0 left, 1 right and 2 middle. The left button also counts as a touch.</summary>
    public void FeedMouseButton(int button, bool down) => Feed(new MouseButton(button, down));

    public void FeedMousePosition(Vector2 position) => Feed(new MouseMove(position));

    /// <summary>The mouse has left the window, so it no longer hovers over anything.</summary>
    public void FeedMouseLeave() => Feed(new MouseLeave());

    /// <summary>One wheel notch is 1. Positive y is away from the user.</summary>
    public void FeedWheel(Vector2 delta) => Feed(new Wheel(delta));

    /// <summary>
    /// Queues a touch event. The first finger also moves the mouse and holds its left button, so the window must not
    /// report the mouse events that some systems synthesize from touches.
    /// </summary>
    public void FeedTouch(int finger, Vector2 position, TouchPhase phase) => Feed(new Finger(finger, position, phase));

    /// <summary>Queues committed text from the keyboard or an input method.</summary>
    public void FeedText(string text) => Feed(new Text(text));

    /// <summary>Queues the text that an input method is still composing. An empty text ends the composition.</summary>
    public void FeedComposition(string text) => Feed(new Composition(text));

    /// <summary>
    /// A game pad was connected, or unplugged if it has no name. Pads are numbered from 0, and keys and scripts count
    /// them from 1.
    /// </summary>
    public void FeedPad(int pad, string name) => Feed(new PadLink(pad, name));

    public void FeedPadAxis(int pad, PadAxis axis, float value) => Feed(new PadMove(pad, axis, value));

    /// <summary>Releases all held keys, buttons, sticks and touches, for example when the window loses the focus.</summary>
    public void FeedRelease()
    {
        // These come first, or a game pad that works as a mouse would click by being released.
        foreach (Contact contact in contacts)
            Feed(new Finger(contact.Source, contact.Position, TouchPhase.Canceled));
        foreach (KeyCode key in held.ToArray())
            if (key is < KeyCode.Mouse0 or >= KeyCode.Pad1South)
                Feed(new Key(key, false, KeyModifiers.None));
        for (int pad = 0; pad < Pads.Names.Length; pad++)
            foreach (PadAxis axis in Enum.GetValues<PadAxis>())
                FeedPadAxis(pad, axis, 0f);
        for (int button = 1; button < 7; button++)
            if (held.Contains(KeyCode.Mouse0 + button))
                Feed(new MouseButton(button, false));
    }

    private void Feed(InputEvent what)
    {
        lock (gate)
            queued.Enqueue(what);
    }

    /// <summary>Asks the window to start text input next to <see cref="TextArea"/>.</summary>
    public void OpenTextEntry(ScreenKeyboardType keyboard, bool isSecret) =>
        entry = new(keyboard, isSecret, ++requests);

    /// <summary>Stops text input and discards any unfinished composition.</summary>
    public void CloseTextEntry() => (entry, CompositionText) = (null, "");

    /// <summary>The text input that the window must keep open, or null.</summary>
    public TextRequest? TextEntry =>
        entry ?? (ImeMode == ImeMode.On ? new TextRequest(ScreenKeyboardType.Default, false, 0) : null);
    public bool WantsText => entry is not null;

    /// <summary>The caret's rectangle, which positions the input method's candidate list.</summary>
    public Rect TextArea { get; set; }

    public Vector2 MousePosition { get; private set; }

    /// <summary>False until a mouse moves, and again once it leaves the window or a finger touches the screen.</summary>
    public bool IsMouseHovering { get; private set; }

    /// <summary>The number of the touch that the left mouse button makes, or null while it is up.</summary>
    internal int? MouseTouch => contacts.Find(c => c.Source == MouseFinger)?.Id;
    public Vector2 MouseDelta { get; private set; }
    public Vector2 WheelDelta { get; private set; }
    public string CompositionText { get; private set; } = "";
    public bool MultiTouch { get; set; } = true;

    /// <summary>See <see cref="Input.MouseAsTouch"/>.</summary>
    public bool MouseAsTouch { get; set; } = true;

    /// <summary>See <see cref="Input.PadAsMouse"/>.</summary>
    public bool PadAsMouse { get; set; } = true;

    /// <summary>Where a game pad has moved the mouse to in this frame, or null.</summary>
    internal Vector2? PadPointer { get; private set; }
    internal PadState Pads { get; } = new();
    public ImeMode ImeMode { get; set; }

    /// <summary>
    /// The accelerometer in g. A desktop has none, so it reads like a phone that is held upright and still.
    /// </summary>
    public Vector3 Acceleration { get; set; } = new(0f, -1f, 0f);
    public IReadOnlyList<Touch> Touches => touches;

    /// <summary>What the user interface is pressed with: the touches, and the mouse even if it counts as none.</summary>
    internal IReadOnlyList<Touch> Pointers => pointers;

    /// <summary>This frame's key presses and texts in the order they arrived, for controls that edit text.</summary>
    public IReadOnlyList<TypedEvent> Typed => typed;

    internal readonly Dictionary<string, float> Axes = [];

    internal bool IsHeld(KeyCode key) => held.Contains(key);

    internal bool WentDown(KeyCode key) => pressed.Contains(key);

    internal bool WentUp(KeyCode key) => released.Contains(key);

    /// <summary>Events were fed that no frame has shown yet.</summary>
    internal bool HasQueuedEvents
    {
        get
        {
            lock (gate)
                return queued.Count > 0;
        }
    }

    internal bool AnyHeld => held.Count > 0;
    internal bool AnyWentDown => pressed.Count > 0;

    internal void BeginFrame()
    {
        if (mouseBefore is not null)
            mouseBefore = MousePosition;
        foreach (Contact contact in contacts)
        {
            contact.Previous = contact.Position;
            contact.Phase = TouchPhase.Stationary;
            contact.ChangedThisFrame = false;
        }
        lock (gate)
            while (queued.TryPeek(out InputEvent? next) && TryApply(next))
                queued.Dequeue();
        MoveMouseByPad();
        MouseDelta = MousePosition - (mouseBefore ??= MousePosition);
        pointers.Clear();
        touches.Clear();
        foreach (Contact c in contacts)
        {
            Touch touch = new(c.Id, c.Position, c.Position - c.Previous, c.Phase, c.TapCount);
            pointers.Add(touch);
            if (MouseAsTouch || c.Source != MouseFinger)
                touches.Add(touch);
        }
        MoveAxes();
    }

    internal void EndFrame()
    {
        pressed.Clear();
        released.Clear();
        typed.Clear();
        WheelDelta = default;
        contacts.RemoveAll(c => c.IsOver);
    }

    /// <summary>Applies an event. Returns false if it must stay queued until the next frame.</summary>
    private bool TryApply(InputEvent next)
    {
        switch (next)
        {
            case Key key:
                if (key.Code == KeyCode.None)
                    return true;
                if (key.Code >= KeyCode.PadSouth)
                    return TryPressPad(key.Code, key.Down);
                Set(key.Code, key.Down);
                if (key.Down)
                    typed.Add(new(key.Code, "", key.Modifiers));
                return true;
            case Text text:
                // A tap can change the focus, so taps and text are delivered in separate frames to keep their order.
                if (contacts.Exists(c => c.Phase is TouchPhase.Began or TouchPhase.Ended))
                    return false;
                typed.Add(new(KeyCode.None, text.Entered, KeyModifiers.None));
                return true;
            case Composition composition:
                if (ImeMode != ImeMode.Off)
                    CompositionText = composition.Pending;
                return true;
            case Wheel wheel:
                WheelDelta += wheel.Delta;
                return true;
            case MouseLeave:
                IsMouseHovering = false;
                return true;
            case MouseMove move:
                sticksBehindMouse = Pads.Sticks;
                return MoveMouse(move.Position);
            case MouseButton { Button: 0 } button:
                return TryApply(
                    new Finger(MouseFinger, MousePosition, button.Down ? TouchPhase.Began : TouchPhase.Ended)
                );
            case MouseButton button:
                KeyCode code = KeyCode.Mouse0 + Maths.Clamp(button.Button, 1, 6);
                if ((button.Down ? released : pressed).Contains(code))
                    return false;
                Set(code, button.Down);
                return true;
            case Finger finger:
                return TryApply(finger);
            case PadMove move:
                Pads.Set(move.Pad, move.Axis, move.Value);
                return true;
            case PadLink link:
                return TryConnectPad(link);
            default:
                return true;
        }
    }

    private bool TryApply(Finger finger)
    {
        Contact? contact = contacts.Find(c => c.Source == finger.Id);
        if (finger.Phase == TouchPhase.Began)
        {
            if (typed.Exists(stroke => stroke.Text.Length > 0))
                return false;
            if (contact is not null)
                return !contact.IsOver;
            // A finger that touches down just as the last one lifts becomes the first finger of the next frame.
            if (contacts.Count > 0 && contacts.TrueForAll(c => c.IsOver))
                return false;
            if (!MultiTouch && contacts.Count > 0)
                return true;
            IsMouseHovering &= finger.Id == MouseFinger;
            int id = 0;
            while (contacts.Exists(c => c.Id == id))
                id++;
            contacts.Add(
                new()
                {
                    Source = finger.Id,
                    Id = id,
                    Position = finger.Position,
                    Previous = finger.Position,
                    Phase = TouchPhase.Began,
                    ChangedThisFrame = true,
                    TapCount = CountTap(finger.Position),
                }
            );
            if (contacts.Count > 1)
                return true;
            MousePosition = finger.Position;
            mouseBefore = finger.Position; // a new touch must not count as mouse movement
            Set(KeyCode.Mouse0, true);
            return true;
        }
        if (contact is null)
            return true;
        bool moves = finger.Phase is TouchPhase.Moved or TouchPhase.Stationary;
        if (contact.ChangedThisFrame && !(moves && contact.Phase == TouchPhase.Moved))
            return false;
        if (moves && finger.Position == contact.Position)
            return true;
        contact.Position = finger.Position;
        contact.Phase = moves ? TouchPhase.Moved : finger.Phase;
        contact.ChangedThisFrame = true;
        if (contacts[0] == contact)
        {
            MousePosition = finger.Position;
            if (!moves)
                Set(KeyCode.Mouse0, false);
        }
        return true;
    }

    private bool MoveMouse(Vector2 to)
    {
        IsMouseHovering = true;
        if (contacts.Exists(c => c.Source == MouseFinger))
            return TryApply(new Finger(MouseFinger, to, TouchPhase.Moved));
        MousePosition = to;
        return true;
    }

    /// <summary>A locked mouse turns the camera and points at nothing.</summary>
    private bool IsPadMouse => PadAsMouse && Cursor.LockState != CursorLock.Locked;

    private bool TryPressPad(KeyCode key, bool down)
    {
        KeyCode any = PadState.OnAnyPad(key);
        if (any == key)
            key += PadState.ButtonCount;
        bool takesMouse = IsPadMouse && !contacts.Exists(c => c.Source == MouseFinger && !c.IsOver);
        if (any == KeyCode.PadSouth && (down ? takesMouse : key == mouseHolder))
        {
            if (down)
                MousePosition = PadStart;
            if (!TryApply(new MouseButton(0, down)))
                return false;
            mouseHolder = down ? key : KeyCode.None;
        }
        Set(key, down);
        Set(any, held.Any(other => other >= KeyCode.Pad1South && PadState.OnAnyPad(other) == any));
        return true;
    }

    /// <summary>An unplugged pad lets go of everything.</summary>
    private bool TryConnectPad(PadLink link)
    {
        if (link.Name.Length == 0)
        {
            KeyCode first = KeyCode.Pad1South + link.Pad * PadState.ButtonCount;
            if (mouseHolder == first)
            {
                if (!TryApply(new Finger(MouseFinger, MousePosition, TouchPhase.Canceled)))
                    return false;
                mouseHolder = KeyCode.None;
            }
            foreach (KeyCode key in held.Where(key => key >= first && key < first + PadState.ButtonCount).ToArray())
                if (!TryPressPad(key, false))
                    return false;
            Pads.Release(link.Pad);
        }
        Pads.Connect(link.Pad, link.Name);
        return true;
    }

    /// <summary>Nothing has moved the mouse yet if it is in the corner. A pad begins in the middle then.</summary>
    private Vector2 PadStart => MousePosition == Vector2.Zero ? Screen.Resolution / 2f : MousePosition;

    private void MoveMouseByPad()
    {
        PadPointer = null;
        var (stick, wheel) = Pads.Sticks;
        if (sticksBehindMouse is { } rest)
        {
            if (Vector2.Distance(stick, rest.Left) + Vector2.Distance(wheel, rest.Right) < StickNoise)
                return;
            sticksBehindMouse = null;
        }
        if (!IsPadMouse)
            return;
        float seconds = MathF.Min(Time.UnscaledDelta, LongestPadStep);
        WheelDelta += Vector2.Up * (wheel.Y * PadWheelSpeed * seconds);
        if (stick == Vector2.Zero)
            return;
        Vector2 screen = Screen.Resolution;
        // Small deflections are finer.
        Vector2 way = stick * (stick.Length * PadPointerSpeed * screen.Y * seconds);
        Vector2 to = Vector2.Max(Vector2.Zero, Vector2.Min(PadStart + way, screen - Vector2.One));
        if (MoveMouse(to))
            PadPointer = to;
    }

    private int CountTap(Vector2 at)
    {
        float now = Time.Unscaled;
        bool again = now - lastTap.At < TapSeconds && Vector2.Distance(at, lastTap.Position) < TapDistance;
        lastTap = (now, at, again ? lastTap.Count + 1 : 1);
        return lastTap.Count;
    }

    private void Set(KeyCode key, bool down)
    {
        if (down)
        {
            if (held.Add(key))
                pressed.Add(key);
        }
        else if (held.Remove(key))
            released.Add(key);
    }

    /// <summary>A key moves its axis to 1 in a third of a second, and the axis returns to 0 at the same rate.</summary>
    private void MoveAxes()
    {
        foreach (string axis in (ReadOnlySpan<string>)["Horizontal", "Vertical"])
        {
            float to = Input.KeyAxis(axis);
            float now = Axes.GetValueOrDefault(axis);
            if (now * to < 0f)
                now = 0f;
            Axes[axis] = Maths.MoveTowards(now, to, 3f * Time.UnscaledDelta);
        }
    }

    internal void ResetAxes()
    {
        Axes.Clear();
        held.Clear();
        pressed.Clear();
        released.Clear();
    }
}
