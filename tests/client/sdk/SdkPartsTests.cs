/*
 * Calls the SDK classes directly from C#, with the phone behind the Java bridge but no scripts.
 * The tests look at what comes out on either side: the calls in the phone's journal, the JSON that
 * the argument records produce, and the host's log, which must not reveal secrets.
 */
using System.Text.Json;
using Stage;
using VQ.Manager;
using VQ.SDK;

namespace Client.Tests;

public class SdkPartsTests : SdkTest
{
    /// <summary>
    /// The round comes as text. "3" selects the custom event 4013, while "2" and even "x", which is
    /// no number, stay with event 4001.
    /// </summary>
    [Theory]
    [InlineData("2", "QMRTSDK.OnPointEvent(\"4001\", \"resource-update-start\", \"{\"dataPath\":\"u\",\"detail\":\"updateTime = > 2\"}\")")]
    [InlineData("x", "QMRTSDK.OnPointEvent(\"4001\", \"resource-update-start\", \"{\"dataPath\":\"u\",\"detail\":\"updateTime = > x\"}\")")]
    [InlineData("3", "QMRTSDK.OnPointEvent(\"4013\", \"resourceupdate_custom\", \"{\"actId\":\"\",\"actName\":\"\",\"state\":\"1\",\"dataPath\":\"u\",\"detail\":\"updateTime = > 3\"}\")")]
    public void An_update_while_the_game_is_played_has_an_event_of_its_own(string round, string expected)
    {
        ZRBaseSDKManager.GetInstance().OnHotUpdateStartPointEvent("u", round);
        Assert.Equal(expected, Calls()[^1]);
        // The empty second argument is left out of the JSON here, whereas event 4013 above keeps
        // its empty fields.
        ZRBaseSDKManager.GetInstance().OnCustomPointEvent("a", "");
        Assert.EndsWith("\"{\"actId\":\"a\"}\")", Calls()[^1]);
    }

    [Fact]
    public void Reminders_are_scheduled_only_for_a_number_and_a_time_to_come()
    {
        VQ_LocalNotificationManager reminders = VQ_LocalNotificationManager.GetInstance();
        Assert.True(reminders.Add("12", "t", "c", 60, 0, 0));
        Assert.InRange(Phone.Notifications[12].DelaySeconds, 60, 61);
        Assert.False(reminders.Add("13", "t", "c", -5, 0, 0));
        Assert.False(reminders.Add("abc", "t", "c", 60, 0, 0));
        Assert.False(reminders.Add("14", "t", "c", 2001, 2, 3, 0, 0));
        Assert.Contains(Log, l => l.Text == "android _addLocalNotification noticeId long.TryParse error");
        Assert.Single(Phone.Notifications);
        // The refused reminders must not reach Java at all, so only the one accepted call is
        // journaled.
        Assert.Single(Phone.Journal);
    }

    [Fact]
    public void Records_convert_on_reading_and_keep_what_they_read()
    {
        // The last number is 2^53 + 1, which a double cannot hold, so it comes out unchanged only
        // if it never passes through one.
        RoleInfoArgs role = new("""{"rolelevel":"12","viplevel":null,"rolename":5,"serverid":"x","big":9007199254740993}""");
        Assert.Equal((12, 0, "5"), (role.rolelevel, role.viplevel, role.rolename));
        Assert.Throws<InvalidCastException>(() => role.serverid);
        // Reading changed the record: "12" became 12, 5 became "5", and the null viplevel became 0
        // and moved to the end. The failed read left serverid as it was.
        Assert.Equal("""{"rolelevel":12,"rolename":"5","serverid":"x","big":9007199254740993,"viplevel":0}""", role.GetJson());
        Assert.ThrowsAny<JsonException>(() => role.SetJson("[1]"));
        Assert.Equal("""{"code":-1,"message":"null"}""", new SDKCodeArgs().GetJson());

        InputReplyArgs reply = new();
        // Copying converts too: id 7 becomes "7" and msgType "2" becomes 2. The missing extension
        // turns into an empty text, and the unknown field is dropped.
        reply.SetData(new JD<InputAskArgs>("""{"id":7,"content":"ü","msgType":"2","other":[1]}""").Data, 1);
        Assert.Equal("""{"id":"7","content":"ü","extension":"","msgType":2,"result":1}""", new JD<InputReplyArgs>(reply).Json);
        Assert.True(new JD<CDKeyResultArgs>("""{"status":1}""").Data.IsSuccess);
    }

    [Fact]
    public void Logs_hold_no_login_signature_or_code()
    {
        ZRBaseSDKManager main = ZRBaseSDKManager.GetInstance();
        main.OnGameAwake();
        main.SDKLogin();
        Frames(2);
        _ = new LoginSuccessArgs { token = "SECRET" }.GetJson();
        LoginSuccessArgs login = new();
        // The escaped quote catches masking that takes it for the end of the value and lets the
        // rest through.
        login.SetJson("""{"uid":"u","token":"SEC\"RET"}""");
        login.LogInfo();
        // This JSON breaks off inside the secret, so the failure path must not log its input
        // either.
        Assert.Throws<JsonException>(() => new JD<CDKeyExchangeArgs>("""{"cdkey" : "SECRET"""));
        YkWalletSDKManager.GetInstance().YkWalletPay("order", "SECRET", "1", "SECRET");
        new YkWallet_Platform().YkWalletPay("order", "SECRET", "1", "SECRET");
        new ZREditorSDK().OnCDKeyExchangeV2("SECRET", "u", """{"sign":"SECRET"}""");
        JavaBridge.SendMessage("S_ZRBaseSDKListener", "OnIOSPushTaken", "SECRET");
        JavaBridge.SendMessage("S_ZRBaseSDKListener", "CDKeyExchangeFinish", """{"cdkey":"SECRET"}""");
        Frames(1);
        // Proves that the message arrived, so its absence from the log is not due to a lost
        // delivery.
        Assert.Equal("SECRET", main.AppleToken);
        Assert.DoesNotContain(Log, l => l.Text.Contains("SEC") || l.Text.Contains("phone-login-token"));
        Assert.Contains(Log, l => l.Text == """LoginSuccessArgs: {"uid":"u","token":"***"}""");
    }
}
