/*
 * Turns a text script into queued lines and plays them as input events, one after another. Parse
 * checks the whole script up front, so a malformed line fails before anything is played. Step then
 * plays at most one new line per call, and only once the previous key, stick or drag has ended. A
 * line that must wait stays at the head of the queue and holds back those behind it, whatever
 * their times.
 */
using System.Globalization;
using Stage.UI;
using Stage.UIEvents;

namespace Stage;

/// <summary>
/// Replays an input file into the current host. Each line is a time in seconds and one of the <see cref="Forms"/>, in
/// which OBJECT is a path for <see cref="SceneObject.Find"/>, the caption of a <see cref="Gui"/> button, or a point "X,Y"
/// from the lower left. The replay pauses until the object exists, or for <c>gone</c> until it does not.
/// </summary>
public sealed class InputReplay
{
    /// <summary>
    /// Shared by clicks and drags, so that Moved and Ended continue the touch that Began opened.
    /// </summary>
    private const int Finger = 1_000_000;
    private const double LongWaitSeconds = 20;

    private static readonly string[] Forms =
    [
        "click OBJECT",
        "drag X,Y SECONDS OBJECT",
        "move OBJECT",
        "key NAME",
        "hold SECONDS NAME",
        "stick X,Y SECONDS left|right",
        "text WORDS",
        "wait OBJECT",
        "gone OBJECT",
        "quit",
    ];

    /// <summary>
    /// Fields that a verb does not use keep their defaults. By is the distance of a drag or the
    /// deflection of a stick, and What is the key's name for hold, without the duration.
    /// </summary>
    private sealed record Line(
        int Number,
        double Time,
        string Verb,
        string What,
        Vector2 By,
        float Seconds,
        KeyCode Key
    );

    private readonly Queue<Line> lines = new();
    /// <summary>
    /// Set from the touch's Began until its Ended. Step returns early while this or release is
    /// pending, so the two are never set together.
    /// </summary>
    private (Vector2 From, Vector2 By, double Began, float Seconds)? drag;

    /// <summary>Lets go of the key or stick that is held.</summary>
    private Action<InputState>? release;
    /// <summary>
    /// Has a meaning only while release is set.
    /// </summary>
    private double heldUntil;

    /// <summary>When to report the first line's wait. Null until it waits, and infinite once reported.</summary>
    private double? longWaitAt;

    private InputReplay() { }

    /// <summary>Receives a message, once for each line, when that has waited long for its object.</summary>
    public event Action<string>? WaitedLong;

    /// <summary>
    /// An empty queue is not enough, because the last line may still hold a key or be in the middle
    /// of a drag.
    /// </summary>
    public bool IsDone => lines.Count == 0 && drag is null && release is null;

    /// <summary>Describes the first line that has not been played, or is null if all have.</summary>
    public string? Pending => lines.TryPeek(out Line? line) ? $"line {line.Number} ({line.Verb} {line.What})" : null;

    /// <summary>Throws a <see cref="FormatException"/> that names the first malformed line.</summary>
    public static InputReplay Parse(IEnumerable<string> text)
    {
        InputReplay replay = new();
        int number = 0;
        foreach (string raw in text)
        {
            // Counts blank lines and comments too, so that the number in a message matches the
            // file.
            number++;
            string line = raw.Trim();
            if (line.Length == 0 || line[0] == '#')
                continue;
            // Stops at three pieces, so the last keeps its inner spaces: "1.5 click Main Menu"
            // gives "1.5", "click" and "Main Menu".
            string[] words = line.Split((char[]?)null, 3, StringSplitOptions.RemoveEmptyEntries);
            // Only quit may stand without an argument. Its last word is then the verb itself,
            // which Read stores as What.
            Line? read =
                words is [_, _, _] or [_, "quit"] && TryNumber(words[0], out float time)
                    ? Read(number, time, words[1], words[^1])
                    : null;
            replay.lines.Enqueue(
                read
                    ?? throw new FormatException(
                        $"Input line {number} makes no sense: {line}\nWrite a time in seconds, then {FormOf(words)}"
                    )
            );
        }
        return replay;
    }

    /// <summary>
    /// Falls back to the list of all forms when the verb is missing or unknown.
    /// </summary>
    private static string FormOf(string[] words) =>
        Array.Find(Forms, form => words.Length > 1 && form.Split(' ')[0] == words[1]) ?? string.Join(", ", Forms);

    private static Line? Read(int number, float time, string verb, string rest)
    {
        switch (verb)
        {
            case "click" or "move" or "text" or "wait" or "gone" or "quit":
                return new(number, time, verb, rest, default, 0f, default);
            case "key":
                return Enum.TryParse(rest, true, out KeyCode key) && key != KeyCode.None
                    ? new(number, time, verb, rest, default, 0f, key)
                    : null;
            case "hold":
                // Reads the name as a key line, which applies the same checks, and then changes
                // the verb and duration of the result. "hold 0.5 Space" becomes the key Space with
                // 0.5 seconds.
                return
                    rest.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries) is [var length, var name]
                    && TryNumber(length, out float duration)
                    && duration >= 0f
                    && Read(number, time, "key", name) is { } press
                    ? press with
                    {
                        Verb = verb,
                        Seconds = duration,
                    }
                    : null;
            case "drag" or "stick":
                // The limit of three lets the object of a drag contain spaces. For a stick the
                // third piece must be exactly left or right.
                string[] parts = rest.Split((char[]?)null, 3, StringSplitOptions.RemoveEmptyEntries);
                return
                    parts.Length == 3
                    && TryPoint(parts[0], out Vector2 by)
                    && TryNumber(parts[1], out float seconds)
                    && seconds >= 0f
                    && (verb == "drag" || parts[2] is "left" or "right")
                    ? new(number, time, verb, parts[2], by, seconds, default)
                    : null;
            default:
                return null;
        }
    }

    /// <summary>Feeds the events whose time has come. Call it before every frame.</summary>
    public void Step()
    {
        InputState input = StageHost.Current.Input;
        double now = StageHost.Current.Clock.SinceStart;
        // After letting go, the same call may go on to play the next line.
        if (release is not null)
        {
            if (now < heldUntil)
                return;
            release(input);
            release = null;
        }
        if (drag is { } under)
        {
            // A drag from 200,300 by 100,0 over 0.5 seconds has a share of 0.5 after 0.25 seconds,
            // and so feeds 250,300. A duration of 0 skips the division and ends the drag on the
            // first step after Began.
            float share = under.Seconds <= 0f ? 1f : Maths.Clamp01((float)(now - under.Began) / under.Seconds);
            input.FeedTouch(Finger, under.From + under.By * share, TouchPhase.Moved);
            if (share < 1f)
                return;
            input.FeedTouch(Finger, under.From + under.By, TouchPhase.Ended);
            drag = null;
            return;
        }
        // Lines play in file order. One whose time has already passed, say after a long wait,
        // plays as soon as it reaches the head.
        if (!lines.TryPeek(out Line? line) || line.Time > now)
            return;
        Vector2 at = default;
        // The previous click must have taken effect first, or this one would aim at a box that is about to close.
        bool isPointer = line.Verb is "click" or "drag" or "move";
        if (isPointer && input.HasQueuedEvents)
            return;
        // For wait and gone, the object's absence is compared with the verb. If it is missing,
        // wait gives true == true and pauses, while gone gives true == false and proceeds. Both
        // ask SceneObject.Find alone; pointer verbs use TryFind, which also accepts points and
        // button captions.
        bool mustWait = isPointer
            ? !TryFind(line.What, out at)
            : line.Verb is "wait" or "gone" && (SceneObject.Find(line.What) == null) == (line.Verb == "wait");
        if (mustWait)
        {
            ReportLongWait(now);
            return;
        }
        lines.Dequeue();
        // Lets the next line start its own count and be reported in turn.
        longWaitAt = null;
        switch (line.Verb)
        {
            case "wait" or "gone":
                break;
            case "quit":
                Application.Quit();
                break;
            case "key" or "hold":
                input.FeedKey(line.Key, true);
                // A plain key has 0 seconds, so it is let go on the next step. The action receives
                // the input state then in use instead of capturing this one.
                release = released => released.FeedKey(line.Key, false);
                heldUntil = now + line.Seconds;
                break;
            case "stick":
                PadAxis axis = line.What == "left" ? PadAxis.LeftX : PadAxis.RightX;
                Push(input, axis, line.By);
                release = released => Push(released, axis, Vector2.Zero);
                heldUntil = now + line.Seconds;
                break;
            case "text":
                input.FeedText(line.What);
                break;
            case "move":
                input.FeedMousePosition(at);
                break;
            case "click":
                input.FeedTouch(Finger, at, TouchPhase.Began);
                input.FeedTouch(Finger, at, TouchPhase.Ended);
                break;
            default:
                // Only drag gets here, since Read rejects unknown verbs. The movement starts with
                // the next step.
                input.FeedTouch(Finger, at, TouchPhase.Began);
                drag = (at, line.By, now, line.Seconds);
                break;
        }
    }

    private static void Push(InputState input, PadAxis stickX, Vector2 to)
    {
        input.FeedPadAxis(0, stickX, to.X);
        // Relies on PadAxis declaring each stick's Y axis directly after its X axis.
        input.FeedPadAxis(0, stickX + 1, to.Y);
    }

    private void ReportLongWait(double now)
    {
        // Only the first call for a line sets the limit: a wait that begins at 5 seconds is
        // reported at 25. Infinity then makes the comparison below return from every later call.
        longWaitAt ??= now + LongWaitSeconds;
        if (now < longWaitAt)
            return;
        longWaitAt = double.PositiveInfinity;
        WaitedLong?.Invoke($"Input {Pending} has waited {LongWaitSeconds} seconds, and goes on waiting.");
    }

    /// <summary>Finds the screen position of an object's centre.</summary>
    private static bool TryFind(string what, out Vector2 at)
    {
        // A point wins over an object of that name, and an object wins over a button caption.
        if (TryPoint(what, out at))
            return true;
        SceneObject? found = SceneObject.Find(what);
        if (found == null)
            return Gui.Pass.TryFindButton(what, out at);
        Vector3 middle = found.Node.Position;
        Camera? camera = null;
        if (found.Node is RectNode rect)
        {
            // Uses the centre because a rectangle's position is its pivot, which may lie at an
            // edge. Without a raycaster above it the camera stays null, and world units count as
            // pixels.
            middle = rect.TransformPoint(rect.Rect.Center);
            Raycaster? raycaster = found.GetComponentInParent<Raycaster>();
            if (raycaster != null)
                camera = raycaster.EventCamera;
        }
        else
            camera = Camera.Main;
        at = RectNodeUtility.WorldToScreenPoint(camera, middle);
        return true;
    }

    /// <summary>
    /// The point may be half filled on failure, so use it only when the result is true.
    /// </summary>
    private static bool TryPoint(string text, out Vector2 point)
    {
        point = default;
        string[] parts = text.Split(',');
        return parts.Length == 2 && TryNumber(parts[0], out point.X) && TryNumber(parts[1], out point.Y);
    }

    /// <summary>
    /// The invariant culture keeps the dot as decimal sign on any system, which leaves the comma
    /// free to separate X from Y.
    /// </summary>
    private static bool TryNumber(string text, out float value) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out value) && float.IsFinite(value);
}
