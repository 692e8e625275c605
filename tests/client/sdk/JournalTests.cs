/*
 * Checks that a text with quotes, line breaks, tabs and non-Latin letters survives the phone's
 * journal.
 */
using System.Text.Json;
using Phone;
using Stage;

namespace Client.Tests;

public sealed class JournalTests : HostTest
{
    [Fact]
    public void A_text_argument_can_be_read_back_from_its_line()
    {
        const string json = "{\"name\": \"Ida, \\\"阿\\\"\",\n\t\"path\": \"a\\\\n\"}";
        JavaBridge.World = new PhoneWorld(null, Folder + "/journal.txt");
        DebugLog.Guard(() => JavaBridge.FindClass("com.zembrano.qmrt.ZRAIHelp").CallStatic("updateUserInfo", json));
        // One line and tab-separated columns require that breaks and tabs inside the argument are
        // escaped. The argument itself is the JSON text between the parentheses.
        string call = Assert.Single(File.ReadAllLines(Folder + "/journal.txt")).Split('\t')[3];
        Assert.Equal(json, JsonSerializer.Deserialize<string>(call[(call.IndexOf('(') + 1)..^1]));
    }
}
