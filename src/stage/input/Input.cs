namespace Stage;

public enum TouchPhase { Began, Moved, Stationary, Ended, Canceled }

/// <summary>A finger, or the mouse as one. Pixels from the lower left corner.</summary>
public record struct Touch(int FingerId, Vector2 Position, Vector2 DeltaPosition, TouchPhase Phase, int TapCount);

/// <summary>Keys, mouse and touches of one frame. The window feeds it; so does whoever replays input.</summary>
public sealed class InputState
{
    internal void BeginFrame() { }
    internal void EndFrame() { }
}

/// <summary>The current host's input.</summary>
public static class Input
{
    private static InputState State => StageHost.Current.Input;
}
