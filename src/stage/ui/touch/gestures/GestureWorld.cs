namespace Touching.Gestures;

/// <summary>Recognises gestures, after the UI has had the frame's pointer events.</summary>
internal sealed class GestureWorld
{
    internal void Run() { }
}
