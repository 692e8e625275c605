/*
 * Schedules reminders from Lua in the running program and checks which of them reach the phone.
 * The text given as the time decides how many arguments Add receives, and so whether it means a
 * delay in seconds or a date.
 */
using Stage;

namespace Client.Tests;

public class ReminderTests : ScriptedSdkTest
{
    private bool Add(string id, string when) =>
        Lua.DoString<bool>($"return reminders:Add('{id}', 't', 'c', {when}, 0)");

    [Fact]
    public void Reminders_are_scheduled_only_for_a_number_and_a_time_to_come()
    {
        StartGame();
        DateTime soon = DateTime.Now.AddHours(1);
        Assert.True(Add("12", "60, 0"));
        Assert.True(Add("13", $"{soon:yyyy, M, d, H, m, s}, 3600"));
        Assert.False(Add("14", "-5, 0"));
        Assert.False(Add("15", "2001, 2, 3, 0"));
        Assert.False(Add("abc", "60, 0"));
        // Month 13 makes no date, so this throws, while a past time merely returns false.
        Assert.ThrowsAny<Exception>(() => Add("16", "2101, 13, 1, 0"));

        Assert.Contains((LogKind.Error, "android _addLocalNotification noticeId long.TryParse error"), Log);
        string[] calls =
        [
            .. Phone.Journal.Where(call => call.Method == "AddLocalNotification").Select(call => call.ToString()),
        ];
        Assert.Equal(2, calls.Length);
        Assert.Matches("""\(12L, "t", "c", "", 6[01]L\)""", calls[0]);
        // One hour ahead plus 3600 seconds is about 7200; the lower bound leaves 100 seconds for a
        // slow run.
        Assert.InRange(Phone.Notifications[13].DelaySeconds, 7100, 7201);

        Lua.DoString("reminders:Remove('12')");
        Assert.Equal([13], Phone.Notifications.Keys);
    }
}
