using System.Collections;
using Stage.Navigation;
using Stage.Timelines;
using Stage.UI;
using Touching.Gestures;
using Tweening;

namespace Stage.Tests;

public sealed class FrameOrderTests : NavigationTest
{
    private readonly List<string> order = [];

    /// <summary>Steps that call no hook are found by what they have changed when the next hook runs.</summary>
    private readonly List<(string Step, Func<bool> HasRun)> watched = [];

    private void Note(string step)
    {
        order.AddRange(watched.Where(one => one.HasRun()).Select(one => one.Step));
        watched.RemoveAll(one => one.HasRun());
        order.Add(step);
    }

    private IEnumerator Routine()
    {
        yield return null;
        Note("routine");
        yield return new WaitForEndOfFrame();
        Note("end of frame");
    }

    [Fact]
    public void A_frame_runs_its_steps_in_this_order()
    {
        Bake();
        TouchManager.OnTouchStart += _ => Note("gesture");
        Probe probe = Probe.Asleep("probe");
        Frames(1);
        Host.Input.FeedTouch(0, new(5, 5), TouchPhase.Began);
        Host.Queue.Post(() => Note("queue"));
        foreach (string hook in new[] { "started", "fixed", "frame" })
            probe.On(hook, () => Note(hook));
        probe.Owner.SetActive(true);
        probe.StartRoutine(Routine());
        probe.On(
            "late",
            () =>
            {
                Note("late");
                Probe.Awake("newcomer").On("started", () => Note("newcomer started"));
            }
        );
        StageObject.Destroy(Probe.Awake("doomed").On("destroyed", () => Note("destroyed")).Owner);
        Tweens.To(() => 0f, _ => Note("tween"), 1f, 1f);

        NavAgent agent = Add<NavAgent>();
        agent.Warp(new(5, 0, 5));
        agent.SetDestination(new(15, 0, 5));
        watched.Add(("agents", () => agent.Velocity.X > 0));

        AnimationClip slide = new();
        slide.SetCurve("", typeof(SceneNode), "LocalPosition.X", AnimationCurve.Linear(0, 0, 1, 1));
        Director director = Add<Director>();
        director.Timeline = new()
        {
            Tracks =
            [
                new()
                {
                    Clips =
                    [
                        new AnimationShot { Clip = slide, Duration = 1 },
                        new NotingClip { Duration = 1, InFrame = _ => Note("timeline") },
                    ],
                },
            ],
        };
        director.Play();
        watched.Add(("animation", () => director.Node.LocalPosition.X > 0));

        CameraShake shake = Add<CameraShake>();
        shake.Shake();
        watched.Add(("shake", () => shake.Node.Position != Vector3.Zero));
        ParticleSystem particles = Add<ParticleSystem>();
        watched.Add(("particles", () => particles.PlaybackTime > 0));
        Host.Ui.RegisterForRebuild(new Rebuilt(() => Note("UI")));
        Host.Graphics.FrameBegins += _ => Note("render");

        Frames(1);

        Assert.Equal(
            "gesture, queue, started, fixed, frame, routine, tween, agents, timeline, animation, late, destroyed, newcomer started, shake, particles, UI, render, end of frame",
            string.Join(", ", order.Distinct())
        );
    }

    [Fact]
    public void What_gives_itself_up_as_it_starts_is_not_drawn()
    {
        Probe brief = Probe.Asleep("brief");
        brief.On("started", () => StageObject.Destroy(brief.Owner));
        Probe.Awake("maker").On("late", () => brief.Owner.SetActive(true));
        bool? isDrawn = null;
        Host.Graphics.FrameBegins += _ => isDrawn = brief != null;
        Frames(1);
        Assert.False(isDrawn);
    }

    private static T Add<T>()
        where T : Component => new SceneObject().AddComponent<T>();

    private sealed class Rebuilt(Action note) : ICanvasElement
    {
        public void Rebuild(RebuildStage stage) => note();
    }
}
