using LuaRuntime;

namespace Scripts.Tests;

/// <summary>How every registered member behaves, shown on a few of them.</summary>
public sealed class ConventionTests : ApiTest
{
    [Theory]
    [InlineData("return Stage.SceneObject.New('a').Name", "a")]
    [InlineData("local o = Stage.SceneObject.New('a'); o.Name = 'b'; return o.Name", "b")]
    public void Gives(string script, string expected) => Assert.Equal(expected, State.DoString<object?>(script)?.ToString());
}
