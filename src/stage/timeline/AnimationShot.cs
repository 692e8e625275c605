using Stage.Animation;

namespace Stage.Timelines;

/// <summary>
/// Plays an animation clip on the track's target, above whatever its animator plays otherwise. A target without an
/// animator gets one. Overlapping shots cross-fade: the later one lies above and fades in.
/// </summary>
public sealed class AnimationShot : TimelineClip
{
    public AnimationClip? Clip { get; set; }
    public float Speed { get; set; } = 1f;

    // The seconds over which the shot takes over from what lies below it, and hands back.
    public float FadeIn { get; set; }
    public float FadeOut { get; set; }

    protected internal override ClipBehaviour CreateBehaviour(Director director) => new Player(this);

    private float WeightAt(double time) =>
        (float)Math.Min(FadeIn > 0f ? time / FadeIn : 1, FadeOut > 0f ? (Duration - time) / FadeOut : 1);

    private sealed class Player(AnimationShot shot) : ClipBehaviour
    {
        private readonly ClipGraph graph = new();
        private ClipNode? node;
        private GraphOutput? output;

        protected internal override void WhenBuilt()
        {
            if (Target == null || shot.Clip == null)
                return;
            node = graph.CreateClip(shot.Clip);
            node.Pause(); // The director sets its time.
            output = graph.CreateOutput((Animator)Target.GetOrAddComponent(typeof(Animator)), node);
        }

        protected internal override void EachFrame(double time)
        {
            if (node is null || output is null)
                return;
            // Events and root motion come from playing, not from the jump to where a shot is entered.
            double clipTime = time * shot.Speed;
            bool isJump = Math.Abs(clipTime - node.Time) > Math.Abs(Time.Delta * shot.Speed) + 0.001;
            if (isJump)
                node.Time = clipTime;
            else
                node.MoveTo(clipTime);
            output.Weight = shot.WeightAt(time);
            graph.Play();
        }

        /// <summary>A shot that is left at its end shows its last pose once, so that a door stays open.</summary>
        protected internal override void WhenLeft()
        {
            if (Director.Time >= shot.End)
                ShowEnd();
            graph.Stop();
        }

        protected internal override void WhenSkipped()
        {
            ShowEnd();
            graph.Stop();
        }

        private void ShowEnd()
        {
            EachFrame(shot.Duration);
            graph.Evaluate();
        }

        protected internal override void WhenGraphStopped() => graph.Destroy();
    }
}
