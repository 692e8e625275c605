using Stage;

namespace Client.Tests;

public sealed class FlowLightAndVortexTests : HostTest
{
    private readonly Camera eye;
    private readonly SceneFlowLightingCtrl flow;
    private readonly List<string> ended = [];

    public FlowLightAndVortexTests()
    {
        eye = new SceneObject("Eye").AddComponent<Camera>();
        flow = new SceneObject("Flow").AddComponent<SceneFlowLightingCtrl>();
        flow.FlowLightXDirTex = Texture2D.White;
        flow.FlowLightZDirTex = Texture2D.Black;
        flow.SceneMapSize = new(100, 0, 100, 200);
        flow.PostiveDirMultiple = 10f;
        flow.NegativeDirMultiple = 20f;
        eye.Node.Position = new(150, 9, 50);
    }

    private static bool IsSweeping => Shader.IsKeywordEnabled("SCENE_FLOW_LIGHTING_ON");

    [Theory]
    [InlineData(0.6f, 0.8f, false, 0.44f, 0.21f, 79)]
    [InlineData(0f, -1f, false, 0.5f, 0.35f, 35)]
    [InlineData(0.8f, 0.6f, true, 0.42f, 0.22f, 58)]
    [InlineData(-1f, 0f, true, 0.7f, 0.25f, 70)]
    public void The_band_starts_behind_the_camera_and_runs_to_the_edge(
        float x,
        float z,
        bool alongX,
        float u,
        float v,
        int frames
    )
    {
        eye.Node.Rotation = Quaternion.LookRotation(new(x, -1, z));
        flow.StartFlowLight(eye, () => ended.Add("sweep"));
        Assert.Same(alongX ? Texture2D.White : Texture2D.Black, Shader.GetGlobalTexture("_SceneFlowLightTex"));
        Vector4 expected = new(0.01f, 0.005f, -u - 1f, -v);
        Assert.All([0, 1, 2, 3], i => Assert.Equal(expected[i], Shader.GetGlobalVector("_SceneFlowParams")[i], 1e-4f));
        Frames(frames - 1);
        Assert.True(IsSweeping);
        Frames(3);
        Assert.False(IsSweeping);
        Assert.Equal(["sweep"], ended);
    }

    [Fact]
    public void A_refused_sweep_calls_back_at_once_and_a_callback_may_start_the_next()
    {
        flow.StartFlowLight(eye, () => flow.StartFlowLight(eye, () => ended.Add("next")));
        flow.StartFlowLight(eye, () => ended.Add("refused"));
        Assert.Equal(["refused"], ended);
        Frames(170);
        Assert.Equal(["refused", "next"], ended);
    }

    [Fact]
    public void A_vortex_replaces_sideways_motion_except_at_the_origin()
    {
        ParticleSystem system = new SceneObject("Dust").AddComponent<ParticleSystem>();
        Vortex vortex = system.Owner.AddComponent<Vortex>();
        vortex.direction = new(0, 0, 5);
        vortex.strength = 3f;
        system.Play();
        Particle still = new()
        {
            Velocity = new(1, 1, 7),
            StartLifetime = 9,
            RemainingLifetime = 9,
        };
        system.SetParticles([still, still with { Position = new(2, 0, 0) }]);
        Time.Scale = 0f;
        Frames(1);
        Assert.Equal([new(1, 1, 7), new(0, -6, 7)], system.GetParticles().Select(particle => particle.Velocity));
    }
}
