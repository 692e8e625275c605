/*
 * Tests the records that carry JSON between the game and the SDKs. Some keep the document they
 * read and convert a value when it is asked for; plain ones copy known keys into fields. The last
 * test checks that secrets are masked in the log line and in the exception, even if parsing fails.
 */
using System.Text.Json;
using VQ.SDK;

namespace Client.Tests;

public class PayloadTests : SdkTest
{
    [Fact]
    public void Records_convert_on_reading_and_keep_what_they_read()
    {
        // The text "12" reads as the number 12 and null as 0, while "x" fails when serverid is
        // read, not on construction. The big number is 2^53 + 1, which a double cannot hold.
        RoleInfoArgs role = new(
            """{"rolelevel":"12","viplevel":null,"rolename":5,"serverid":"x","big":9007199254740993}"""
        );
        Assert.Equal((12, 0, "5"), (role.rolelevel, role.viplevel, role.rolename));
        Assert.Throws<InvalidCastException>(() => role.serverid);
        // Neither the null nor the refused array changes the stored 12.
        role.SetJson("""{"rolelevel":null}""");
        Assert.ThrowsAny<JsonException>(() => role.SetJson("[1]"));
        Assert.Equal(
            """{"rolelevel":12,"rolename":"5","serverid":"x","big":9007199254740993,"viplevel":0}""",
            role.GetJson()
        );
        Assert.Equal("""{"code":-1,"message":"null"}""", new PayFailureArgs().GetJson());
        Assert.Equal(
            """{"gameid":"g","snid":0,"openid":"u","mac":""}""",
            new LoginPostBIArgs(
                new LoginSuccessArgs
                {
                    uid = "u",
                    gameid = "g",
                    channel = "x",
                }
            ).GetJson()
        );
    }

    [Fact]
    public void Plain_records_pass_over_unknown_keys_and_write_every_field()
    {
        InputReplyArgs reply = new();
        // The number 7 becomes text and "2" becomes a number; the missing extension is written as
        // an empty text.
        reply.SetData(new JD<InputAskArgs>("""{"id":7,"content":"ü","msgType":"2","other":[1]}""").Data, 1);
        Assert.Equal(
            """{"id":"7","content":"ü","extension":"","msgType":2,"result":1}""",
            new JD<InputReplyArgs>(reply).Json
        );
    }

    /// <summary>
    /// Values are masked by their key, also in nested escaped JSON, Lua-like tables and URLs. The
    /// key "design" is caught because it ends in "sign", whereas "tokenType" is left alone. A text
    /// cut off inside a secret gets a closing quote, and one without any key is masked whole.
    /// </summary>
    [Theory]
    [InlineData("""{"uid":"u","token":"SEC\"RET"}""", """{"uid":"u","token":"***"}""")]
    [InlineData("""{"cdkey" : 12345,"level":1}""", """{"cdkey" : ***,"level":1}""")]
    [InlineData("""{"cdkey":"SECR""", "{\"cdkey\":\"***\"")]
    [InlineData(
        """{"ext":"{\"accessToken\":\"SECRET\",\"n\":1}"}""",
        """{"ext":"{\"accessToken\":\"***\",\"n\":1}"}"""
    )]
    [InlineData(
        """{"a":"{\"b\":\"{\\\"sign\\\":\\\"SECRET\\\"}\"}"}""",
        """{"a":"{\"b\":\"{\\\"sign\\\":\\\"***\\\"}\"}"}"""
    )]
    [InlineData("{\"cdkey\":\"A\"SEC\nRET\",\"level\":1}", """{"cdkey":"***","level":1}""")] // pasted by a player, and not escaped
    [InlineData("""{"uid":nil,"cdkey":"SECRET"}""", """{"uid":nil,"cdkey":"***"}""")]
    [InlineData("{'token':'SECRET', cdkey = SECRET}", "{'token':'***', cdkey = ***}")]
    [InlineData("""{"url":"http://a/?token=SECRET&design=1"}""", """{"url":"http://a/?token=***&design=***"}""")]
    [InlineData(
        """{"info":"unexpected token: x","tokenType":"t"}""",
        """{"info":"unexpected token: x","tokenType":"t"}"""
    )]
    [InlineData("nSECRET", "***")]
    public void A_secret_is_hidden_in_the_log_and_the_error_even_in_a_text_that_cannot_be_read(
        string json,
        string logged
    )
    {
        // Readable texts give no exception; the null then formats as an empty text and passes the
        // check.
        Exception?[] errors =
        [
            Record.Exception(() => new JD<CDKeyExchangeArgs>(json)),
            Record.Exception(() => new PayArgs(json)),
        ];
        Assert.Equal(["CDKeyExchangeArgs: " + logged, "PayArgs: " + logged], Log.Select(line => line.Text));
        Assert.All(errors, error => Assert.DoesNotContain("SEC", $"{error}"));
    }
}
