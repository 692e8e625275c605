using SDL;
using static SDL.SDL3;

namespace Stage;

/// <summary>Opens the system's game pads as they are plugged in, and forwards what they report.</summary>
internal sealed unsafe class GamePads : IDisposable
{
    /// <summary>The system's ID of the pad that has the number, or 0.</summary>
    private readonly SDL_JoystickID[] pads = new SDL_JoystickID[PadState.MostPads];

    /// <summary>Without permission to read devices there are no game pads, and the program goes on.</summary>
    public GamePads() => SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_GAMEPAD);

    public void Handle(in SDL_Event e, InputState input)
    {
        switch (e.Type)
        {
            case SDL_EventType.SDL_EVENT_GAMEPAD_ADDED:
                Open(e.gdevice.which, input);
                break;
            case SDL_EventType.SDL_EVENT_GAMEPAD_REMOVED when NumberOf(e.gdevice.which) is >= 0 and var pad:
                SDL_CloseGamepad(SDL_GetGamepadFromID(e.gdevice.which));
                pads[pad] = 0;
                input.FeedPad(pad, "");
                break;
            case SDL_EventType.SDL_EVENT_GAMEPAD_BUTTON_DOWN
            or SDL_EventType.SDL_EVENT_GAMEPAD_BUTTON_UP when NumberOf(e.gbutton.which) is >= 0 and var pad:
                if (e.gbutton.button < PadState.ButtonCount)
                    input.FeedKey(KeyCode.Pad1South + pad * PadState.ButtonCount + e.gbutton.button, e.gbutton.down);
                break;
            case SDL_EventType.SDL_EVENT_GAMEPAD_AXIS_MOTION when NumberOf(e.gaxis.which) is >= 0 and var pad:
                FeedAxis(pad, (PadAxis)e.gaxis.axis, e.gaxis.value, input);
                break;
        }
    }

    /// <summary>
    /// Reports where all sticks and triggers are. The system only tells of changes, and the window let go of them when it
    /// lost the focus.
    /// </summary>
    public void FeedAxes(InputState input)
    {
        for (int pad = 0; pad < pads.Length; pad++)
            if (pads[pad] != 0)
                foreach (PadAxis axis in Enum.GetValues<PadAxis>())
                    FeedAxis(
                        pad,
                        axis,
                        SDL_GetGamepadAxis(SDL_GetGamepadFromID(pads[pad]), (SDL_GamepadAxis)axis),
                        input
                    );
    }

    private static void FeedAxis(int pad, PadAxis axis, short value, InputState input)
    {
        // The system's sticks are positive downwards.
        float sign = axis is PadAxis.LeftY or PadAxis.RightY ? -1f : 1f;
        input.FeedPadAxis(pad, axis, Math.Max(value / 32767f, -1f) * sign);
    }

    private void Open(SDL_JoystickID id, InputState input)
    {
        int pad = Array.IndexOf(pads, default);
        if (pad < 0 || NumberOf(id) >= 0 || SDL_OpenGamepad(id) is null)
            return;
        pads[pad] = id;
        input.FeedPad(pad, SDL_GetGamepadNameForID(id) is { Length: > 0 } name ? name : "Game pad");
    }

    private int NumberOf(SDL_JoystickID id) => Array.IndexOf(pads, id);

    public void Dispose() => SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_GAMEPAD);
}
