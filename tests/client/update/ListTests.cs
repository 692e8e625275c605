using VQ.Manager;

namespace Client.Tests;

/// <summary>The texts that servers send: file lists and the configuration.</summary>
public sealed class ListTests
{
    private static readonly string[] List =
    [
        "top.txt|t",
        "#version1.0.0.3",
        "a.txt|a3| 3 |1|txt|",
        "Res/x.zip|x3|1|1|zip|",
        "#version1.0.0.2",
        "",
        "a.txt|a2|2|1|txt|",
        "s.stage3d|s|big|1|stage3d|",
        "#version1.0.0.1",
        "a.txt|a1|1|1|txt|",
        "Res/x.zip|x1|1|1|zip|",
        "ActionData/ActionData.zip|d|1|1|zip|",
    ];

    [Theory]
    [InlineData(-1, "ActionData/ActionData.zip=d@1 Res/x.zip=x3@3 a.txt=a3@3 s.stage3d=s@2 top.txt=t@4")]
    [InlineData(2, "Res/x.zip=x3@3 a.txt=a3@3 top.txt=t@4")]
    [InlineData(4, "")]
    public void The_newest_entry_of_a_name_counts_in_the_order_from_the_end(int minVersion, string entries)
    {
        List<int> reached = [];
        Assert.True(
            VQ_DownloadHelper.TryParseUpdateToDataMap(
                List,
                1,
                minVersion,
                out List<VQ_DownloadFileData> files,
                reached.Add
            )
        );
        Assert.Equal(entries, string.Join(' ', files.Select(file => $"{file.name}={file.md5}@{file.version}")));
        Assert.Equal([2, 3, 4], reached);

        VQ_DownloadHelper.TryParseUpdateToDownDataMap(
            List,
            1,
            minVersion,
            "1.0.0",
            "Android",
            out List<VQ_DonwloadInfo> tasks
        );
        Assert.Equal(
            entries,
            string.Join(
                ' ',
                tasks.Select(task => $"{task.FileName}={task.MD5}@{task.RemoteRootPath["1.0.0/Android/".Length..]}")
            )
        );
    }

    [Fact]
    public void Archives_to_unpack_come_once_for_each_block()
    {
        VQ_DownloadHelper.TryParseUpdateToZipDataList(List, out List<VQ_DownloadFileData> zips);
        Assert.Equal(["x1", "x3"], zips.Select(zip => zip.md5));
        Assert.False(VQ_DownloadHelper.TryParseUpdateToZipDataList([], out _));
    }

    [Theory]
    [InlineData("a|m|5|2|txt|h|more", -1, "a|m|5|2|txt|h")]
    [InlineData("a| m | 5\r", 7, "a|m|5|7||")]
    [InlineData("a|m|big|x", -1, "a|m|0|0||")]
    [InlineData("#version1.0.0.1", 2, "#version1.0.0.1")]
    public void A_line_is_written_as_it_was_understood(string line, int batch, string written) =>
        Assert.Equal(written, new VQ_DownloadFileData(line, 1).GetInfo(batch));

    [Theory]
    [InlineData("a/../b..c", true)]
    [InlineData("../a", false)]
    [InlineData("a/../../data/b", false)]
    [InlineData(" ..\\a", false)]
    [InlineData("a/..", false)]
    [InlineData("a\0", false)]
    public void Only_names_inside_the_data_folder_are_taken(string name, bool isTaken)
    {
        VQ_DownloadHelper.TryParseUpdateToDataMap([name + "|m"], 1, 0, out List<VQ_DownloadFileData> files);
        Assert.Equal(isTaken, files.Count == 1);
    }

    [Theory]
    [InlineData("", false)]
    [InlineData("#version1.0.0.1", true)]
    [InlineData("#version1.0", false)]
    [InlineData("#version1.0.0.2\nENTRY\n#version1.0.0.1", true)]
    [InlineData("#version1.0.0.12\nENTRY\n#version1.0.0.1", false)]
    [InlineData("#version1.0.0.2\r\nENTRY\r\n#version1.0.0.1\r\nENTRY", true)]
    [InlineData("ENTRY\nbare name\n", true)]
    [InlineData("#version1.0.0.3\nENTRY\n#version1.0.0.2\n", true)] // older blocks were taken out
    [InlineData("#version1.0.0.3\nENTRY\n#version1.0.0.2\nENTRY\n", true)]
    [InlineData("#version1.0.0.1\nENTRY\nb.txt|0123|5", false)]
    [InlineData("#version1.0.0.2\nENTRY\n#version1.0.", false)]
    [InlineData("#vers", false)]
    [InlineData("{\"error\": 1}\n", false)]
    [InlineData(UpdateServer.Page, false)]
    public void Only_what_can_be_a_whole_list_is_taken_for_one(string text, bool isTaken) =>
        Assert.Equal(
            isTaken,
            ListShape.FindFlawInUpdates(text.Replace("ENTRY", $"a.txt|{new string('a', 32)}|1|1|txt|"), 1) is null
        );

    [Theory]
    [InlineData("1.0.2", false, "cdn/root/Android/4")]
    [InlineData("bare", false, "cdn//Android/-1")]
    [InlineData("round", true, "cdn//Android/-1")]
    [InlineData("loose", true, "cdn//Android/-1")]
    [InlineData("unknown", true, "cdn//Android/-1")]
    public void References_lead_to_the_version_that_counts_however_often_they_are_followed(
        string package,
        bool isForced,
        string path
    )
    {
        VQ_VersionManager versions = new();
        versions.LoadConfig(
            """
            Versions:
              1.0.0: { RemotRootPath: root, PlatformInfos: [{ Name: android, HotNumber: 9 }, { Name: Android, HotNumber: 4 }] }
              1.0.1: { ReferenceName: 1.0.0, RemotRootPath: other }
              1.0.2: { ReferenceName: 1.0.1 }
              bare: { Name: bare }
              round: { ReferenceName: about }
              about: { ReferenceName: round }
              loose: { ReferenceName: unknown }
            """
        );
        for (int i = 0; i < 1000; i++)
            Assert.Equal(isForced, versions.IsForcedUpdate(package));
        Assert.Equal(path, versions.GetUpdatePath("cdn", package, "Android"));
    }

    [Theory]
    [InlineData("versions: {}")]
    [InlineData("General: { HttpTimeout: soon }")]
    [InlineData("Versions: { 1.0.0: { PlatformInfos: [{ Hot: 1 }] } }")]
    [InlineData("<html>Log in to this network</html>")]
    public void A_configuration_that_does_not_fit_leaves_none(string text)
    {
        VQ_VersionManager versions = new();
        versions.LoadConfig("Versions: { 1.0.0: { Name: a } }");
        Assert.ThrowsAny<Exception>(() => versions.LoadConfig(text));
        Assert.True(versions.IsForcedUpdate("1.0.0"));
    }
}
