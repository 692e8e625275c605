namespace Tweening;

/// <summary>Runs all tweens of a host. An error in one never stops another.</summary>
public sealed class TweenEngine
{
    internal void Run(float delta, float unscaledDelta) { }
}
