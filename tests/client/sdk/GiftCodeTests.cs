/*
 * Follows a gift code from the Lua script to a local web server and back to the message the player
 * sees, and checks what the day's log keeps of it. StartWith writes the service's address and keys
 * into the settings and starts the game; Redeem sends one fixed code and waits for its end. The
 * log tests add logins and payments, because their tokens and signatures must be masked as well.
 */
using Zav;

namespace Client.Tests;

public class GiftCodeTests : ScriptedSdkTest
{
    private const string GameKey = "0123456789abcdef0123456789abcdef";
    private const string ApiKey = "ThxVblEfkOmhJbyMbkJjmXdaOcf10928";
    private const string Failed = "ShowMsg 请求礼包兑换失败";
    /// <summary>
    /// Expected content of the code field. It is written out instead of computed, so a change in
    /// the scrambling shows up as a failure.
    /// </summary>
    private const string Scrambled =
        "m5mcm9qgenuKpnNhXJObk6ejydGgxqGZXMapqZijppmno25czcivntCgZ2JcoJ+TsprWzpuf1JNc1JanqZqlmZxyZFzWzJ122Zxcpp+gn5evmtCiZw==";

    private void StartWith(string host)
    {
        // The settings have to be in place before StartGame, since the game reads them from its
        // data folder.
        Configure(
            Host.Options.Data,
            ini => $"{ini}\n[CDKey]\nChinaHost = {host}\nApiKey = {ApiKey}\nGameKey = {GameKey}\n"
        );
        StartGame();
    }

    private void Redeem()
    {
        Lua.DoString(
            """
            facade:OnCDKeyExchange('{"gameid":"123456","cdkey":"AB&C=1","channelid":7,"extension":"","level":12,"playerid":"p1","serverid":3,"uid":"u9","viplevel":0}')
            """
        );
        // The game logs this text on success and on failure alike, so the wait ends in both cases.
        StepUntil(() => Log.Exists(line => line.Text.Contains("SDKExchange => ")), "the end of the exchange");
    }

    /// <summary>
    /// A reply with status 200 is final even if it cannot be read. Status 500 is tried three times,
    /// and the player still gets a single message.
    /// </summary>
    [Theory]
    [InlineData(200, """{"status":1}""", null, 1)]
    [InlineData(200, """{"status":0,"info":"used"}""", "ShowMsg used", 1)]
    [InlineData(200, "<html>", Failed, 1)]
    [InlineData(200, "", Failed, 1)]
    [InlineData(500, """{"status":1}""", Failed, 3)]
    public void The_code_travels_scrambled_and_the_player_hears_of_all_but_success(
        int status,
        string reply,
        string? shown,
        int tries
    )
    {
        using LocalServer service = new(_ => (status, reply));
        StartWith(service.Address);
        Redeem();
        // The first entry comes from the start of the game and is skipped.
        Assert.Equal(shown is null ? [] : [shown], Heard[1..]);
        Assert.Equal(tries, service.Requests.Count);
        Assert.All(
            service.Requests,
            sent =>
                Assert.Equal(
                    ("POST", "/Cdk/shiyong", ApiKey, "gameid=123456&code=" + Uri.EscapeDataString(Scrambled)),
                    (sent.Method, sent.Path, sent.Headers["apikey"], sent.Body)
                )
        );
    }

    [Fact]
    public void A_game_that_names_no_service_tells_the_player_of_the_failure()
    {
        StartGame();
        Redeem();
        Assert.Equal([Failed], Heard[1..]);
    }

    /// <summary>
    /// Login takes a different path with and without the publisher's SDK, and each path has a token
    /// of its own to hide.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_days_log_of_a_login_payments_and_gift_codes_holds_no_secret(bool hasPublisherSdk)
    {
        using LocalServer service = new(_ => (200, """{"status":1,"cdkey":"AB&C=1"}"""));
        Host.Device.HasPublisherSdk = hasPublisherSdk;
        StartWith(service.Address);
        Lua.DoString(
            """
            main.OnSDKLoginFinish = function(text) login = text end
            main:SDKInit('1')
            main:SDKLogin()
            main:Recharge('{"OrderId":"o1","sign":"SECRET"}')
            main:OnCDKeyExchangeV2('SECRET', 'u', '{"token":"SECRET"}')
            wallet:YkWalletLogin()
            wallet:YkWalletPay('order', 'SECRET', '1', 'SECRET')
            """
        );
        Stage.JavaBridge.SendMessage("S_ZRBaseSDKListener", "OnIOSPushTaken", "SECRET");
        Stage.JavaBridge.SendMessage("S_ZRBaseSDKListener", "CDKeyExchangeFinish", """{"cdkey":"SECRET"}""");
        Redeem();
        // Redeem has stepped enough frames for the login callback to set the script's variable.
        // Reading that text into a record gives the token another chance to reach the log.
        new VQ.SDK.LoginSuccessArgs().SetJson(Lua.DoString<string>("return login"));

        string log = EndAndReadLog();
        // The first 16 characters of the scrambled code are enough to catch a shortened copy.
        Assert.All(
            ["SECRET", "phone-login-token", "tmvqhrz", "604281537", "AB&C", Scrambled[..16], ApiKey, GameKey],
            secret => Assert.DoesNotContain(secret, log)
        );
        // Missing secrets would prove nothing if the lines had not been written, so their masked
        // forms must be present.
        Assert.All(
            [
                "\"token\":\"***\"",
                "prepayIdorder     nonce***    timestamp1     sign***",
                "Device Token : ***",
                "data: cdkey=***&channelid=7&",
            ],
            line => Assert.Contains(line, log)
        );
    }

    [Fact]
    public void A_script_that_prints_its_login_and_fails_on_it_leaves_no_token_in_the_days_log_or_the_analytics()
    {
        StartGame();
        Lua.DoString(
            """
            main.OnSDKLoginFinish = function(text) print(text) error('cannot use ' .. text) end
            main:SDKLogin()
            """
        );
        Frames(1);
        // The script's error also goes to the analytics, so that call is checked together with the
        // log.
        string report = Assert.Single(Phone.Journal, call => call.ToString().Contains("LuaException")).ToString();
        Assert.All(
            [report, EndAndReadLog()],
            text =>
            {
                // The start of the message survives, which shows that just the token was removed
                // and not the whole error.
                Assert.Contains("cannot use {", text);
                Assert.DoesNotContain("phone-login-token", text);
            }
        );
    }

    [Fact]
    public void Scrambling_can_be_undone_and_what_was_never_scrambled_gives_none()
    {
        Assert.All(
            ["", "礼包 ✓"],
            text => Assert.Equal(text, ZavEnDeCrypt.decrypt(ZavEnDeCrypt.encrypt(text, "k")!, "k"))
        );
        // A percent sign is not Base64, so the result is null and not an exception.
        Assert.Null(ZavEnDeCrypt.decrypt("%", "k"));
    }
}
