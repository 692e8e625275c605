using System.Runtime.InteropServices;

namespace Stage.Tests;

/// <summary>This runs as where the driver's cache is switched off, or its folder cannot be written.</summary>
public sealed partial class UnkeptDrawsDrawnTests() : HostTest(Content(), step: null, size: (320, 180))
{
    private const string Switch = "MESA_SHADER_CACHE_DISABLE";

    private static string Content()
    {
        _ = SetVariable(Switch, "true", 1); // The driver reads it when the window opens.
        return PackedContent.OfTexts(("shaders/Slow.glsl", SlowShader.Text("Slow")));
    }

    [Fact]
    public void Nobody_waits_for_a_driver_that_does_not_keep_its_machine_code()
    {
        bool waits = false;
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
        _ = RemoveVariable(Switch);
    }

    [LibraryImport("libc", EntryPoint = "setenv", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int SetVariable(string name, string value, int overwrites);

    [LibraryImport("libc", EntryPoint = "unsetenv", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int RemoveVariable(string name);
}
