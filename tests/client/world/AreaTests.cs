using AreaEffect.Trigger;
using AreaTrigger;
using Stage;

namespace Client.Tests;

public sealed class AreaTests() : HostTest(step: 0.25f)
{
    private static readonly Vector3 Centre = new(10, 0, 0);

    private readonly Lazy<SceneNode> hero = new(() => new SceneObject("Hero").Node);

    private sealed class Doorbell : ActionBase
    {
        public string Rung { get; private set; } = "";

        public override void DoInAction() => Rung += "in ";

        public override void DoOutAction() => Rung += "out ";
    }

    private void Visit(Vector3 offset, int frames = 1)
    {
        hero.Value.Position = Centre + offset;
        Frames(frames);
    }

    /// <summary>Returns a probe of the light's intensity, the particles' largest size and the sign's state.</summary>
    private Func<(float, float, bool)> AddLamp(TriggerItem group, bool once = false)
    {
        Light light = new SceneObject("Lamp").AddComponent<Light>();
        light.Intensity = 4f;
        ParticleSystem flies = new SceneObject("Flies").AddComponent<ParticleSystem>();
        flies.Main.Size = new(1f, 2f);
        SceneObject sign = new("Sign");
        group.m_PointLightArray.Add(light);
        group.m_PsArray = [null, flies];
        group.m_PsNoFadeArray = [sign];

        SceneObject area = new("Area");
        area.SetActive(false);
        area.Node.Position = Centre;
        var trigger = area.AddComponent<AreaEffectTrigger>();
        (trigger.m_Triggers, trigger.m_TriigerOnlyOnce) = ([group], once);
        area.SetActive(true);
        AreaEffectTrigger.InitSimulator(hero.Value);
        return () => (light.Enabled ? light.Intensity : 0f, flies.Main.Size.Max, sign.ActiveSelf);
    }

    [Fact]
    public void Effects_fade_in_after_their_delay_and_out_after_leaving()
    {
        var lamp = AddLamp(
            new()
            {
                m_DelayTime = 0.5f,
                m_FadeInTime = 1f,
                m_FadeOutTime = 0.5f,
            }
        );
        Visit(new(1.1f, 0, 0));
        Assert.Equal((0f, 0f, false), lamp());
        Visit(Vector3.One, 3);
        Assert.Equal((1f, 0.5f, true), lamp());
        Frames(9);
        Assert.Equal((4f, 2f, true), lamp());
        Visit(new(0, 2, 0), 2);
        Assert.Equal((0f, 2f, true), lamp());
        Frames(1);
        Assert.Equal((0f, 1f, true), lamp());
        Frames(1);
        Assert.Equal((0f, 0f, false), lamp());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Fades_without_a_length_apply_their_end_at_once(bool once)
    {
        var lamp = AddLamp(new(), once);
        Visit(Vector3.Zero);
        Assert.Equal((4f, 2f, true), lamp());
        Visit(new(5, 0, 0));
        Assert.Equal(once ? (4f, 2f, true) : (0f, 0f, false), lamp());
    }

    [Fact]
    public void A_missing_light_leaves_its_group_dark()
    {
        var lamp = AddLamp(new() { m_PointLightArray = [null] });
        Visit(Vector3.Zero);
        Assert.Equal((0f, 2f, true), lamp());
    }

    [Theory]
    [InlineData(ETriggerType.Cube, true, 2f, 50f, true)]
    [InlineData(ETriggerType.Cube, true, 2.1f, 0f, false)]
    [InlineData(ETriggerType.Cube, false, 0f, 2.1f, false)]
    [InlineData(ETriggerType.Sphere, true, 2f, 50f, true)]
    [InlineData(ETriggerType.Sphere, false, 1.5f, 1.5f, false)]
    [InlineData(ETriggerType.Polygon2D, true, 0.4f, 50f, true)]
    [InlineData(ETriggerType.Polygon2D, true, 1f, 1f, false)]
    [InlineData(ETriggerType.Polygon2D, false, 0.4f, 50f, false)]
    public void An_action_runs_once_for_each_crossing(ETriggerType type, bool ignoreY, float x, float y, bool inside)
    {
        SceneObject area = new("Area");
        area.Node.Position = Centre;
        var controller = area.AddComponent<AreaTriggerController>();
        controller.m_Trigger = type switch
        {
            ETriggerType.Cube => new TriggerCube { m_CubeSize = Vector3.One * 4 },
            ETriggerType.Sphere => new TriggerSphere { m_Radius = 2 },
            _ => new TriggerPolygon { m_Collider = area.AddComponent<BoxCollider>(), m_RangeSize = Vector3.One * 4 },
        };
        controller.m_Trigger.m_IgnoreY = ignoreY;
        Doorbell bell = new();
        controller.m_Action = bell;
        AreaTriggerController.InitController(hero.Value);

        Visit(new(x, y, 0));
        Visit(new(x, y + 0.01f, 0));
        Visit(new(9, 0, 0));

        Assert.Equal(inside ? "in out " : "", bell.Rung);
        Assert.Equal(type, TriggerTypeAttribute.GetTypeFlag(controller.m_Trigger));
        Assert.Equal(EActionType.None, ActionTypeAttribute.GetTypeFlag(bell));
    }
}
