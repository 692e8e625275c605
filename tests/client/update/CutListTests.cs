namespace Client.Tests;

/// <summary>A player comes while the publisher still uploads the list of an update.</summary>
public sealed class CutListTests : UpdateTest
{
    private const string List = $"{UpdateServer.Root}/2/update.txt";

    /// <param name="percent">The part of the list that has been uploaded.</param>
    [Theory]
    [InlineData(2, false, false)]
    [InlineData(34, true, false)]
    [InlineData(34, true, true)]
    [InlineData(66, false, true)]
    [InlineData(66, true, false)]
    [InlineData(98, true, true)]
    public void The_next_start_with_the_whole_list_brings_all_that_is_missing(
        int percent,
        bool atLineEnd,
        bool hasEarlier
    )
    {
        string first =
            Server.Entry(1, "Res/plain.txt", "old")
            + Server.Zip(1, "Res/0_1.zip", 1, ("Res/a.txt", "a"), ("Res/b.txt", "old"))
            + Server.Entry(1, "Res/other.txt", "other")
            + Server.Zip(1, "Res/0_2.zip", 1, ("Res/c.txt", "c"));
        string second =
            Server.Entry(2, "Res/plain.txt", "new")
            + Server.Entry(2, "Res/added.txt", "added")
            + Server.Zip(2, "Res/two.zip", 1, ("Res/b.txt", "new"), ("Res/d.txt", "d"));
        List<string> fetched = [];
        if (hasEarlier)
        {
            Server.Offer([first]);
            Play();
        }
        Server.Offer([first, second]);
        string list = File.ReadAllText($"{Folder}/server/{List}");
        int cut = list.Length * percent / 100;
        Server.Put(List, list[..(atLineEnd ? list.LastIndexOf('\n', cut) + 1 : cut)]);
        Play();
        Server.Put(List, list);
        Play();

        Assert.Equal(("new", "new", "added"), (Read("Res/plain.txt"), Read("Res/b.txt"), Read("Res/added.txt")));
        Assert.Equal(list, Read("update.txt"));
        Assert.Equal(
            [
                "Res/a.txt",
                "Res/added.txt",
                "Res/b.txt",
                "Res/c.txt",
                "Res/d.txt",
                "Res/other.txt",
                "Res/plain.txt",
                "SubUpdate.txt",
                "update.txt",
            ],
            FilesOf(Data)
        );
        Assert.Equal(fetched.Distinct(), fetched);
        Play();
        Assert.Equal(fetched.Distinct(), fetched);

        // Agrees to everything, until the game runs or an error is shown.
        void Play()
        {
            Start();
            Until(() => Box is not null || Heard.Contains("StartUp"));
            if (Box?.Contains("new data") == true)
            {
                Press(Ok);
                Until(() => Box is not null || Heard.Contains("StartUp"));
            }
            fetched.AddRange(
                Server
                    .TakeRequests()
                    .Where(name => name != "SubUpdate.txt" && !name.StartsWith("update.txt") && !name.EndsWith(".yaml"))
                    .Select(name => name == "plain.txt" ? $"{name} of {Update.serverResVersion}" : name)
            );
        }
    }

    /// <summary>Returns the whole list.</summary>
    private string CutBeforeArchives()
    {
        string list = File.ReadAllText($"{Folder}/server/{List}");
        Server.Put(List, list[..list.IndexOf("Res")]);
        return list;
    }

    [Fact]
    public void A_damaged_file_that_the_part_does_not_name_is_fetched_with_the_whole_list()
    {
        string first = Server.Zip(1, "Res/0_1.zip", 1, ("plain.txt", "plain"));
        Server.Offer([first]);
        Install();
        File.WriteAllText(Data + "plain.txt", "PLAIN");
        File.WriteAllText(Data + "damaged.txt", "plain.txt\n");
        Server.Offer([first, Server.Entry(2, "added.txt", "added")]);
        string list = CutBeforeArchives();
        Install();
        Server.Put(List, list);
        Install();
        Assert.Equal("plain", Read("plain.txt"));
    }

    [Fact]
    public void A_file_that_a_withdrawn_update_had_replaced_comes_back_with_the_whole_list()
    {
        string first = Server.Zip(1, "Res/0_1.zip", 1, ("a.txt", "old"));
        string second = Server.Entry(2, "added.txt", "added");
        Server.Offer([first]);
        Install();
        Server.Offer([first, second, Server.Zip(3, "Res/three.zip", 1, ("a.txt", "new"))]);
        Start();
        Press(Ok);
        Until(() => Read("a.txt") == "new");
        Server.Offer([first, second]);
        string list = CutBeforeArchives();
        Start();
        UntilGame();
        Server.Put(List, list);
        Install();
        Assert.Equal("old", Read("a.txt"));
    }

    /// <summary>It names the files of archives too, and has been uploaded up to its first line.</summary>
    [Fact]
    public void Without_the_whole_detailed_list_an_older_archive_still_replaces_no_newer_file()
    {
        string first = Server.Zip(1, "Res/0_1.zip", 1, ("a.txt", "old"));
        Server.Offer([first, Server.Entry(2, "a.txt", "new")]);
        Server.Put(List + ".bak", "#version1.0.0.2\n");
        Install();
        Assert.Equal("new", Read("a.txt"));
    }
}
