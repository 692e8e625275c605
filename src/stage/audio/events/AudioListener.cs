using Stage;

namespace StageAudio;

/// <summary>The point from which 3D sounds are heard. If there are several, each sound uses the nearest.</summary>
public sealed class AudioListener : ScriptComponent
{
    /// <summary>
    /// If set, distances are measured from this object, while directions are still taken from the listener. A
    /// third-person game puts the listener at the camera and sets this to the hero.
    /// </summary>
    public SceneObject? AttenuationObject { get; set; }

    /// <summary>The index among the enabled listeners, or -1 while this one is disabled.</summary>
    public int ListenerNumber => StageHost.Current.Audio.Listeners.IndexOf(this);

    internal Vector3 AttenuationPosition => AttenuationObject != null ? AttenuationObject.Node.Position : Node.Position;

    protected override void WhenEnabled() => StageHost.Current.Audio.Listeners.Add(this);

    protected override void WhenDisabled() => StageHost.Current.Audio.Listeners.Remove(this);
}
