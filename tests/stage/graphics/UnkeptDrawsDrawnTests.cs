namespace Stage.Tests;

/// <summary>This runs as where the driver's cache is switched off, or its folder cannot be written.</summary>
public sealed class UnkeptDrawsDrawnTests()
    : HostTest(PackedContent.OfTexts(("shaders/Slow.glsl", SlowShader.Text("Slow"))), step: null, size: (320, 180))
{
    private const string Switch = "MESA_SHADER_CACHE_DISABLE";

    [Fact]
    public void Nobody_waits_for_a_driver_that_does_not_keep_its_machine_code()
    {
        bool waits = false;
        Environment.SetEnvironmentVariable(Switch, "true"); // for the process that compiles
        Host.Graphics.PrepareDraws(
            "slow",
            """{"Shader":"Test/Slow","Keywords":[],"State":{"Source":1,"SourceAlpha":1,"ColorMask":15}}"""
        );
        RunUntil(() =>
        {
            waits |= Host.Graphics.IsPreparingDraws;
            return IsLogged(PreparedDrawsDrawnTests.Unkept);
        });
        Assert.False(waits);
    }

    public override void Dispose()
    {
        base.Dispose();
        Environment.SetEnvironmentVariable(Switch, null);
    }
}
