using Stage.Animation;

namespace Stage;

/// <summary>
/// What <see cref="Animator"/> and <see cref="AnimationPlayer"/> share: bindings, culling and the frame slot.
/// </summary>
public abstract class AnimatingBehaviour : Behaviour
{
    private VisibilityCheck? visibility;
    private Rig? rig;
    private bool isUpdating;

    internal bool IsListed;

    /// <summary>Whether it has run since it was last enabled.</summary>
    internal bool HasPosed { get; private set; }

    public AnimatorCulling Culling { get; set; }

    /// <summary>Plays in real time, even while the game's time is slowed or stopped.</summary>
    public bool UsesUnscaledTime { get; set; }

    // The node of an object is replaced when it becomes a rectangle.
    private protected Rig Rig => rig is not null && rig.Root == Node ? rig : rig = new(Node, rig);

    /// <summary>
    /// Looks up the animated nodes again after bones or parts have changed. Playback is not disturbed.
    /// </summary>
    public void Rebind()
    {
        rig = new(Node, rig);
        visibility = null;
    }

    internal void RunFrame(Clock clock)
    {
        bool isCulled =
            Culling != AnimatorCulling.AlwaysAnimate && HasPosed && !(visibility ??= new()).IsVisible(Owner);
        if (!isCulled || Culling != AnimatorCulling.CullCompletely)
            Run(UsesUnscaledTime ? clock.UnscaledDelta : clock.FrameDelta, isCulled);
    }

    /// <summary>Runs one update, unless an event handler or hook asks for it from inside another one.</summary>
    private protected void Run(float delta, bool isCulled)
    {
        if (isUpdating || this == null)
            return;
        isUpdating = HasPosed = true;
        try
        {
            Rig current = Rig;
            current.IsCulled = isCulled;
            Animate(current, Sanitize.Finite(delta));
        }
        finally
        {
            isUpdating = false;
        }
    }

    private protected abstract void Animate(Rig rig, float delta);

    private protected override void Joined()
    {
        HasPosed = false;
        StageHost.Current.Animation.Add(this);
    }
}
