/*
 * Starts the scripted game on a phone whose analytics and wallet calls fail and whose update path
 * arrives as null, then uses the gift code exchange to show that other services still respond.
 */
using Phone;
using Stage;

namespace Client.Tests;

/// <summary>The game starts, and the other services work, whatever one of the phone's SDKs does.</summary>
public class FailingSdkTests : ScriptedSdkTest
{
    [Fact]
    public void The_start_survives_failing_analytics_a_failing_wallet_and_an_answer_without_a_text()
    {
        string answers = Path.Combine(Folder, "answers.json");
        File.WriteAllText(
            answers,
            """
            {
              "QMRTSDK.OnPointEvent": { "error": "no analytics" },
              "YkWalletEntryActivityTools.OnGameAwake": { "error": "no wallet" },
              "QMRTSDK.GetUpdateCDNPath": { "messages": [ { "method": "GetUpdateCDNPathSuccessCB", "text": null } ] }
            }
            """
        );
        StartGame(new PhoneWorld(answers));
        Lua.DoString("facade:OnCDKeyExchange('{}')");
        // The start itself leaves one entry in Heard, so the exchange's message is the second.
        StepUntil(() => Heard.Length > 1);
        Assert.StartsWith("ShowMsg", Heard[1]);
    }
}
