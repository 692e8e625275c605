using Player;

namespace Client.Tests;

public sealed class PlayerOptionsTests
{
    [Theory]
    [InlineData("--content", "/", "--size", "800x600", true)]
    [InlineData("--content", "/", "--size", "800", false)]
    [InlineData("--content", "/", "--step", "0", false)]
    [InlineData("--content", "/", "--slow", "often", false)]
    [InlineData("--content", "/", "--wrong", "1", false)]
    [InlineData("--content", "/", "--set", "BatteryLevel=full", false)]
    [InlineData("--content", "/", "--set", "AnySetting=full", true)]
    [InlineData("--content", "/", "--input", "/no such file", false)]
    [InlineData("--content", "/", "--data", "", false)]
    [InlineData("--content", "/no such folder", "--size", "800x600", false)]
    public void A_wrong_option_is_refused(string a, string b, string c, string d, bool fits) =>
        Assert.Equal(fits, PlayerOptions.Parse([a, b, c, d]).Options is not null);
}
