using System.Text;
using Tests;
using VQ.IO;
using VQ.Manager;
using Zav;

namespace Client.Tests;

public class GiftCodeTests : SdkTest
{
    private const string Request = """{"gameid":"123456","cdkey":"AB&C=1","channelid":7,"extension":"","level":12,"playerid":"p1","serverid":3,"uid":"u9","viplevel":0}""";

    private static void Configure(string host) => VQ_Config.GetInstance().LoadConfigINI(Encoding.UTF8.GetBytes(
        $"[CDKey]\nChinaHost={host}\nApiKey=the-api-key\nGameKey=0123456789abcdef0123456789abcdef"));

    [Fact]
    public void The_code_travels_scrambled_and_stays_out_of_the_log()
    {
        using LocalServer service = new(_ => (200, """{"status":1}"""));
        Configure(service.Address.TrimEnd('/'));
        VQ_SDKManager.GetInstance().OnCDKeyExchange(Request);
        StepUntil(() => Log.Exists(l => l.Text.Contains("SDKExchange => success")));

        var sent = Assert.Single(service.Requests);
        Assert.Equal(("/Cdk/shiyong", "the-api-key"), (sent.Path, sent.Headers["apikey"]));
        const string Code = "m5mcm9qgenuKpnNhXJObk6ejydGgxqGZXMapqZijppmno25czcivntCgZ2JcoJ+TsprWzpuf1JNc1JanqZqlmZxyZFzWzJ122Zxcpp+gn5evmtCiZw==";
        Assert.Equal("gameid=123456&code=" + Uri.EscapeDataString(Code), sent.Body);
        Assert.Equal("cdkey=AB&C=1&channelid=7&extension=&level=12&playerid=p1&serverid=3&uid=u9&viplevel=0", ZavEnDeCrypt.decrypt(Code, "0123456789abcdef0123456789abcdef"));
        Assert.DoesNotContain(Log, l => l.Text.Contains("AB&C") || l.Text.Contains("the-api-key") || l.Text.Contains("0123456789abcdef"));
    }

    [Theory]
    [InlineData("")]
    [InlineData("礼包 ✓")]
    public void Scrambling_can_be_undone(string text) => Assert.Equal(text, ZavEnDeCrypt.decrypt(ZavEnDeCrypt.encrypt(text, "k")!, "k"));

    [Fact]
    public void What_is_not_scrambled_gives_none() => Assert.Null(ZavEnDeCrypt.decrypt("%", "k"));
}
