using Player;
using Stage;
using VQ.Manager;

namespace Client.Tests;

/// <summary>
/// What waits while the driver compiles the game's draws. Stepped frames never load what it has compiled, so it seems to
/// compile until the test runs frames in real time.
/// </summary>
public sealed class PreparedStartDrawnTests : GameTest
{
    public PreparedStartDrawnTests()
        : base((320, 180), ("shaders/Slow.glsl", SlowShader.Text("Slow")))
    {
        string Draw(int source) =>
            $$$"""{"Shader":"Test/Slow","Keywords":[],"State":{"Source":{{{source}}},"SourceAlpha":1,"ColorMask":15}}""";
        Host.Graphics.PrepareDraws("start", string.Join('\n', Enumerable.Range(1, 8).Select(Draw)));
        InRealTime(() => Host.Graphics.IsPreparingDraws);
    }

    private void InRealTime(Func<bool> condition)
    {
        Host.Clock.Step = null;
        RunUntil(condition);
        Host.Clock.Step = 0.1f;
    }

    [Fact]
    public void The_picture_of_the_update_stays_for_the_driver_but_no_longer_than_three_seconds()
    {
        float ready = 0;
        ClientProgram.Start(Host);
        VQ_DownloadManager.GetInstance().OnPrepareResourceFinish += () => ready = Time.SinceStart;
        StepUntil(() => Heard.Contains("StartUp"), "the game's start");
        Assert.InRange(Time.SinceStart - ready, 2.9f, 3.5f);
    }

    [Fact]
    public void The_watchdog_of_the_frame_rate_waits_for_the_driver()
    {
        bool isSlow = false;
        new SceneObject().AddComponent<FPSListener>();
        FPSListener.EnableFPSListener(true, () => isSlow = true);
        Frames(200);
        Assert.False(isSlow);
        InRealTime(() => !Host.Graphics.IsPreparingDraws);
        Frames(200);
        Assert.True(isSlow);
    }
}
