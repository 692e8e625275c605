using VQ.Manager;
using VQ.SDK;

namespace Client.Tests;

public class TrackingTests : SdkTest
{
    private string LastEvent => string.Join(' ', Phone.Journal[^1].Arguments);

    [Theory]
    [InlineData("2", """4001 resource-update-start {"dataPath":"u","detail":"updateTime = > 2"}""")]
    [InlineData("x", """4001 resource-update-start {"dataPath":"u","detail":"updateTime = > x"}""")]
    [InlineData(
        "3",
        """4013 resourceupdate_custom {"actId":"","actName":"","state":"1","dataPath":"u","detail":"updateTime = > 3"}"""
    )]
    public void An_update_while_the_game_is_played_has_an_event_of_its_own(string round, string expected)
    {
        Sdk.OnCustomPointEvent("leaves", "no key behind");
        Sdk.OnHotUpdateStartPointEvent("u", round);
        Assert.Equal(expected, LastEvent);
    }

    [Fact]
    public void An_event_without_an_address_is_sent()
    {
        Sdk.OnPlayHotUpdatePointEvent("1", null!, "3", "", "");
        Assert.Contains("\"dataPath\":\"\",\"detail\":\"updateTime = > 3\"", LastEvent);
    }

    [Theory]
    [InlineData(
        "1",
        """4003 resource-update-fail {"dataPath":"URL","failType":"404","dataCDNIP":";10.0.0.1","detail":"key | OWN | ;10.0.0.1 | URL | updateTime = > 1"}"""
    )]
    [InlineData(
        "3",
        """4013 resourceupdate_custom {"actId":"","actName":"","state":"3","failType":"404","dataCDNIP":";10.0.0.1","dataPath":"URL","detail":"key | OWN | ;10.0.0.1 | URL | updateTime = > 3"}"""
    )]
    public void A_failed_update_names_the_servers_and_the_devices_own_address(string round, string expected)
    {
        VQ_LoomManager.GetInstance().Init();
        Sdk.OnHotUpdateFailPointEvent("key", "http://me:secret@10.0.0.1/files.txt?key=secret", "404", round);
        StepUntil(() => Phone.Journal.Length > 0);
        Assert.Equal(
            expected.Replace("URL", "http://***@10.0.0.1/files.txt?key=***").Replace("OWN", SDKTool.GetUserIP()),
            LastEvent
        );
    }

    [Fact]
    public void Analytics_logs_of_a_worker_reach_java_on_the_main_thread_in_order()
    {
        VQ_LoomManager.GetInstance().Init();
        ZRBaseSDKManager sdk = Sdk;
        Thread worker = new(() =>
            Array.ForEach(["downloadBegin", "downloadEnd"], key => sdk.SendAnalyticsInfoLog(key, "{}"))
        );
        worker.Start();
        worker.Join();
        Assert.Empty(Phone.Journal);
        StepUntil(() => Phone.Journal.Length == 2);
        Assert.Equal(["downloadBegin", "downloadEnd"], Phone.Journal.Select(call => call.Arguments[0]));
        Assert.All(Phone.Journal, call => Assert.Equal(Host.MainThread.ManagedThreadId, call.Thread));
    }

    [Fact]
    public void Saving_the_catalogue_drops_entries_without_a_number_or_a_name()
    {
        CustomEventDotAssetObject catalogue = new()
        {
            CustomEventDotList =
            [
                new() { id = 1, actId = " x " },
                new() { actId = "b" },
                new() { id = 2, actId = "  " },
            ],
        };
        catalogue.OnSave();
        Assert.Equal(" x ", Assert.Single(catalogue.CustomEventDotList).actId);
    }
}
