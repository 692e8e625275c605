/*
 * Moves two cameras by script, mouse and touch and compares distance, angles and field of view
 * with worked values. The constructor gives each test a lens at 60 degrees with an orbit camera at
 * radius 10, the state that recoveries return to. A frame lasts 0.02 seconds, so 25 frames are
 * half of a one-second move. The follow camera is tested on the same object, with the orbit camera
 * switched off.
 */
using SkillEditor;
using Stage;
using static SkillEditor.ActionEnum.CameraTranslateDisntanceTypeE;

namespace Client.Tests;

public sealed class PreviewCameraTests : ProbeTest
{
    private readonly Camera lens;
    private readonly CameraRotatPreview orbit;

    public PreviewCameraTests()
    {
        lens = Add<Camera>(camera => camera.FieldOfView = 60f);
        orbit = lens.Owner.AddComponent<CameraRotatPreview>();
        orbit.radius = 10f;
    }

    [Theory]
    [InlineData(80f)]
    [InlineData(40f)]
    public void A_move_runs_evenly_holds_and_recovers(float fov)
    {
        // Asks for distance 4, yaw -90, pitch 30 and the given field of view within one second.
        // Half way, the radius is (10 + 4) / 2 = 7 and the angles are half their targets.
        orbit.StartSkillControl(4f, true, -90f, true, 30f, fov, 1f, false, false, false, Absolutely);
        Frames(25);
        AssertState(7f, 15f, -45f, (60f + fov) / 2f);
        // Runs to 1.5 seconds, past the end of the move, to show that the camera holds its place.
        Frames(50);
        AssertState(4f, 30f, -90f, fov);

        orbit.StopSkillControl(true, 1f);
        Frames(25);
        AssertState(7f, 15f, -45f, (60f + fov) / 2f);
        // 53 frames in all, a little over the one second of recovery, so rounding cannot leave it
        // unfinished.
        Frames(28);
        AssertState(10f, 0f, 0f, 60f);
        Assert.True(orbit.isPlayerControl);
    }

    [Theory]
    [InlineData(4f, 7f, 8.5f)]
    [InlineData(0f, 10f, 10f)] // Without a distance the camera only turns.
    public void An_interrupted_move_recovers_from_where_it_is(float distance, float halfWay, float halfBack)
    {
        // A starting pitch other than zero tells a return to the saved angle from a return to
        // zero.
        orbit.Node.LocalEulerAngles = new(-10f, 0f, 0f);
        orbit.StartSkillControl(distance, false, 0f, true, 10f, 40f, 1f, false, false, false, Absolutely);
        Frames(25);
        AssertState(halfWay, 0f, 0f, 50f);

        // Stopped half way, it recovers from there: in the first row the radius goes from 7 to (7
        // + 10) / 2 = 8.5, the pitch from 0 to -5 and the field of view from 50 to 55.
        orbit.StopSkillControl(true, 1f);
        Frames(25);
        AssertState(halfBack, -5f, 0f, 55f);
    }

    [Fact]
    public void The_saved_state_outlives_a_stop_without_recovery()
    {
        // A zoom of zero seconds leaves the player in control and the radius unchanged.
        Zoom(20f, 0f);
        Assert.True(orbit.isPlayerControl);

        Zoom(20f, 0.1f);
        orbit.StopSkillControl(false, 1f);
        Assert.True(orbit.isPlayerControl);
        Zoom(50f, 0.1f);
        // 17 is 10 + 2 + 5: each percentage is taken of the saved radius 10, not of the current
        // one, which would give 18.
        AssertState(17f, 0f, 0f, 60f);
        orbit.Reset();
        AssertState(10f, 0f, 0f, 60f);

        void Zoom(float percent, float seconds)
        {
            // The 77s must have no effect because their flags are false, and a field of view of 0
            // leaves the lens at 60.
            orbit.StartSkillControl(percent, false, 77f, false, 77f, 0f, seconds, false, false, false, Ratio);
            Frames(10);
        }
    }

    [Fact]
    public void A_drag_turns_it_from_the_frame_after_the_press_and_the_wheel_zooms()
    {
        Host.Input.FeedMousePosition(new(500f, 500f));
        Host.Input.FeedMouseButton(0, true);
        // The frame of the press only notes where the mouse is, so the camera does not jump.
        Frames(1);
        Assert.Equal(Quaternion.Identity, orbit.Node.LocalRotation);

        Host.Input.FeedMousePosition(new(1000f, 400f));
        Frames(2);
        Host.Input.FeedMouseButton(0, false);
        Frames(1);
        Host.Input.FeedMousePosition(new(0f, 0f));
        Host.Input.FeedWheel(new(0f, 2f));
        Frames(2);
        // The drag of 500 and -100 pixels turns it by 9 and 1.8 degrees, 0.018 per pixel. The
        // mouse move after the release adds nothing, and the wheel adds 2 to the radius.
        AssertState(12f, 1.8f, 9f, 60f);
    }

    [Fact]
    public void The_follow_camera_circles_its_target_within_its_limits()
    {
        // Both components would otherwise place the same node.
        orbit.Enabled = false;
        FollowTargetEditor follow = lens.Owner.AddComponent<FollowTargetEditor>();
        follow.target = new("Target");
        follow.target.Node.Position = new(10f, 0f, 0f);
        Frames(1);
        // Distance 7 at 45 degrees gives 4.95 back and 4.95 up; the remaining 2 in height is the
        // point above the target that it looks at.
        AssertNear(new(10f, 6.95f, -4.95f), lens.Node.Position);
        AssertNear(new(0f, -0.707f, 0.707f), lens.Node.Forward);

        Host.Input.FeedWheel(new(0f, -1f));
        Touch(0, 100f, 100f, TouchPhase.Began);
        Touch(0, 200f, 125f, TouchPhase.Moved);
        // The wheel adds 1 to the distance of 7; 100 pixels across turn it by 16 degrees, and 25
        // up change the pitch from -45 to -47.
        Assert.Equal((8f, 16f, -47f), (follow.mTargetDistance, follow.mTargetDegree, follow.mTargetPitch));
        // The actual angle eases towards its target, covering 8 percent of the gap in this one
        // frame.
        Assert.Equal(16f * 0.08f, follow.mDegree, 0.001f);
        // A huge drag shows the limit: the pitch stops at -1.
        Touch(0, 200f, -9000f, TouchPhase.Moved);
        Assert.Equal(-1f, follow.mTargetPitch);

        Touch(1, 200f, 0f, TouchPhase.Began);
        // The first finger rests at -9000, so this move spreads the two and adds 1 to the
        // distance; the next one brings them closer and takes it back.
        Touch(1, 200f, 100f, TouchPhase.Moved);
        Assert.Equal(9f, follow.mTargetDistance);
        Touch(1, 200f, 50f, TouchPhase.Moved);
        Assert.Equal(8f, follow.mTargetDistance);
        Assert.Equal(["x:100", "y:-25", "x:0", "y:9125", "zoom+", "zoom-"], Log.Select(line => line.Text));

        void Touch(int finger, float x, float y, TouchPhase phase)
        {
            Host.Input.FeedTouch(finger, new(x, y), phase);
            Frames(1);
        }
    }

    private void AssertState(float radius, float pitch, float yaw, float fov)
    {
        // The camera sits one radius behind the point it looks at, along its own forward axis.
        AssertNear(Quaternion.Euler(pitch, yaw, 0f) * Vector3.Forward * -radius, orbit.Node.LocalPosition);
        Assert.Equal(radius, orbit.radius, 0.01f);
        Assert.Equal(fov, lens.FieldOfView, 0.01f);
    }
}
