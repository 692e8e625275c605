namespace Stage.Tests;

public sealed class CameraShakeTests : HostTest
{
    private readonly CameraShake shake;
    private readonly List<Vector3> drawnAt = [];
    private int completions;

    public CameraShakeTests()
    {
        shake = new SceneObject().AddComponent<CameraShake>();
        shake.Node.Position = new(1, 2, 3);
        Host.Graphics.FrameBegins += _ =>
            drawnAt.Add(shake == null ? default : shake.Node.Position - new Vector3(1, 2, 3));
    }

    [Fact]
    public void It_moves_only_the_drawn_frame_along_the_chosen_axes_and_dies_down()
    {
        shake.ShakeAmount = new(0, 2, 0);
        shake.ShakeTime = 1f;
        shake.ShakeByTime(() => completions++);
        for (int frame = 0; frame < 55; frame++)
        {
            Frames(1);
            Assert.Equal((new Vector3(1, 2, 3), Quaternion.Identity), (shake.Node.Position, shake.Node.Rotation));
        }
        Assert.All(drawnAt, offset => Assert.Equal((0f, 0f), (offset.X, offset.Z)));
        Assert.InRange(drawnAt[..10].Max(offset => offset.Length), 0.1f, 0.2f);
        Assert.InRange(drawnAt[40..].Max(offset => offset.Length), 0.0001f, 0.02f);
        Assert.Equal(1, completions);
    }

    [Theory]
    [InlineData(50f, 2, 14)]
    [InlineData(0.1f, 2, 11)] // Combat actions give the seconds of a swing as the speed.
    [InlineData(0f, 0, 5)]
    [InlineData(float.NaN, int.MaxValue, 3010)]
    public void It_completes_once_in_bounded_time_even_while_the_game_stands_still(float speed, int count, int frames)
    {
        Time.Scale = 0;
        shake.Speed = speed;
        shake.NumberOfShakes = count;
        shake.Shake(() => completions++);
        Frames(frames * 2 / 3);
        Assert.Equal(0, completions);
        Frames(frames - frames * 2 / 3);
        Assert.Equal(1, completions);
        Assert.All(drawnAt, offset => Assert.True(offset.Length < 0.2f));
    }

    [Fact]
    public void A_cancelled_shake_calls_nothing_and_a_destroyed_one_completes()
    {
        shake.Shake(() => completions += 10);
        Frames(1);
        shake.CancelShake();
        shake.Shake(() => completions++);
        StageObject.Destroy(shake.Owner);
        Frames(2);
        Assert.Equal(1, completions);
    }
}
