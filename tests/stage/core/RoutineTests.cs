/*
 * Checks when routines and timed calls run, what ends them, and how they fail. The tests step the
 * host frame by frame and compare frame counts, so their numbers rest on the length of a frame,
 * about 0.02 seconds as the 49 to 52 frames for one real second show. Wait turns any yielded value
 * into a routine with a follow-up action, and Lamp counts the steps of an endless routine or the
 * calls of a method started by name.
 */
using System.Collections;

namespace Stage.Tests;

public sealed class RoutineTests : HostTest
{
    private sealed class Lamp : ScriptComponent
    {
        public int Flashes;

        private void Blink() => Flashes++;

        private IEnumerator Flash()
        {
            while (true)
            {
                Flashes++;
                yield return null;
            }
        }
    }

    /// <summary>
    /// Yields the given value once, so that the follow-up runs at the moment when the host
    /// considers that wait over.
    /// </summary>
    private static IEnumerator Wait(object? wait, Action? then = null)
    {
        yield return wait;
        then?.Invoke();
    }

    /// <summary>
    /// The start hook runs in frame 1, and the expected frame counts from there. At half speed a
    /// frame adds 0.01 scaled seconds, so 0.045 needs five more frames and ends in frame 6. Real
    /// time ignores the scale: 0.05 needs three frames of 0.02 and ends in frame 4.
    /// </summary>
    [Theory]
    [InlineData("frame", 2, "a frame")]
    [InlineData("no seconds", 2, "a frame")]
    [InlineData("0 / 0 seconds", 2, "a frame")]
    [InlineData("end of frame", 1, "a late")]
    [InlineData("fixed step", 2, "a fixed")]
    [InlineData("seconds", 6, "a frame")] // at half speed
    [InlineData("real seconds", 4, "a frame")]
    [InlineData("steps", 2, "a frame")]
    [InlineData("routine", 2, "a frame")]
    [InlineData("operation", 2, "a frame")]
    public void A_routine_that_a_start_hook_began_goes_on_after_its_wait(string kind, int frame, string after)
    {
        Time.Scale = 0.5f;
        Probe probe = Probe.Awake("a");
        // Called only inside the start hook, so that a nested routine or an operation begins there
        // and not before the first frame.
        object? Chosen() =>
            kind switch
            {
                "no seconds" => new WaitForSeconds(0f),
                "0 / 0 seconds" => new WaitForSeconds(float.NaN),
                "end of frame" => new WaitForEndOfFrame(),
                "fixed step" => new WaitForFixedStep(),
                "seconds" => new WaitForSeconds(0.045f),
                "real seconds" => new WaitForRealSeconds(0.05f),
                "steps" => Wait(null),
                "routine" => probe.StartRoutine(Wait(null)),
                "operation" => Scenes.SceneManager.UnloadSceneAsync("none"),
                _ => null,
            };
        (int, string) resumed = default;
        // The last entry in Heard tells which phase of the frame the routine resumed after.
        probe.On(
            "started",
            () => probe.StartRoutine(Wait(Chosen(), () => resumed = (Time.FrameCount, Probe.Heard[^1])))
        );
        Frames(8);
        Assert.Equal((frame, after), resumed);
    }

    [Fact]
    public void Real_seconds_are_real_after_a_long_slow_motion()
    {
        Time.Scale = 0.5f;
        Frames(200);
        int began = Time.FrameCount;
        int ended = 0;
        Probe.Awake("a").StartRoutine(Wait(new WaitForRealSeconds(1f), () => ended = Time.FrameCount));
        Frames(70);
        // Half speed would stretch the wait to about 100 frames if it were measured in scaled
        // time, and the 200 frames before must not shorten it either.
        Assert.InRange(ended - began, 49, 52);
    }

    [Theory]
    [InlineData("name", 2)]
    [InlineData("all", 2)]
    [InlineData("destroyed", 2)]
    [InlineData("off and on", 2)]
    [InlineData("component off", 4)]
    public void A_routine_takes_its_first_step_inside_the_start_call_and_ends_with(string end, int flashes)
    {
        Lamp lamp = new SceneObject().AddComponent<Lamp>();
        Routine routine = lamp.StartRoutine("Flash");
        // No frame has run yet, so this flash comes from StartRoutine itself. The next frame adds
        // the second.
        Assert.Equal(1, lamp.Flashes);
        Frames(1);
        switch (end)
        {
            case "name":
                lamp.StopRoutine("Flash");
                break;
            case "all":
                lamp.StopAllRoutines();
                break;
            case "destroyed":
                StageObject.DestroyNow(lamp);
                break;
            case "off and on":
                lamp.Owner.SetActive(false);
                lamp.Owner.SetActive(true);
                break;
            default:
                // Switching off only the component leaves the routine running, so two more frames
                // bring the count from 2 to 4.
                lamp.Enabled = false;
                break;
        }
        Frames(2);
        // A count of 2 means that the routine was ended, so IsDone must be true in just those
        // cases. Activating the object again does not revive it.
        Assert.Equal((flashes, flashes == 2), (lamp.Flashes, routine.IsDone));
    }

    [Fact]
    public void A_routine_may_stop_itself_and_one_that_fails_lets_its_waiter_go_on()
    {
        Lamp lamp = new SceneObject().AddComponent<Lamp>();
        List<string> done = [];
        IEnumerator Stopping()
        {
            try
            {
                // The running step still goes on to its yield. After that the routine is not
                // resumed, but its finally block must run.
                lamp.StopAllRoutines();
                done.Add("step");
                yield return null;
                done.Add("never");
            }
            finally
            {
                done.Add("released");
            }
        }
        lamp.StartRoutine(Stopping());
        lamp.StartRoutine(
            Wait(
                lamp.StartRoutine(Wait(null, () => throw new InvalidOperationException("on purpose"))),
                () => done.Add("waiter")
            )
        );
        Frames(2);
        Assert.Equal(["step", "released", "waiter"], done);
        Assert.Contains("on purpose", Assert.Single(Log).Text);
    }

    [Fact]
    public void Timed_calls_come_once_or_again_until_they_are_cancelled()
    {
        Lamp once = new SceneObject().AddComponent<Lamp>();
        Lamp often = new SceneObject().AddComponent<Lamp>();
        once.Invoke("Blink", 0.05f);
        often.InvokeRepeating("Blink", 0.05f, 0.1f);
        Frames(2);
        // Two frames make 0.04 seconds, just short of the delay of 0.05.
        Assert.Equal((0, true), (once.Flashes, once.IsInvoking("Blink")));
        Frames(13);
        often.CancelInvoke("Blink");
        Frames(10);
        // By frame 15, at 0.3 seconds, the repeated call was due at 0.05, 0.15 and 0.25. The
        // cancel comes before the one at 0.35, and a single call that has run no longer counts as
        // pending.
        Assert.Equal((1, 3, false), (once.Flashes, often.Flashes, once.IsInvoking() || often.IsInvoking()));
    }
}
