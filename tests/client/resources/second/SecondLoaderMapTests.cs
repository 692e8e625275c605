/*
 * Checks the table that tells the second loader which bundle holds an asset and what that bundle
 * depends on. The base class starts the loader on packed archives, so the first test reads the map
 * packed with them. Later tests replace it, either by passing text to ParseBundleMap or by
 * downloading a damaged file and running InitLoader again.
 */
using VQ.Resource;

namespace Client.Tests;

public sealed class SecondLoaderMapTests : SecondLoaderTest
{
    [Fact]
    public void The_packer_lists_file_names_and_bare_asset_names_in_authored_case()
    {
        VQ_Bundle camp = Map.GetBundle(Map.GetBundleName("Camp.stage"))!;
        Assert.Equal(("camp.stage.bundle", true, false), (camp.m_Name, camp.m_CanReleased, camp.m_BundlePersistent));
        Assert.Equal(new FileInfo(Map.GetFinalBundlePath(camp.m_Name)).Length, camp.m_Size);
        Assert.Equal(["steel.bundle"], camp.DependsOn);
        Assert.True(Map.GetBundle("kept.bundle") is { m_BundlePersistent: true, m_CanReleased: false });
        Assert.Equal("", Map.GetFinalBundlePath("../files.txt"));
    }

    [Fact]
    public void The_format_is_fixed_and_repeated_names_are_merged()
    {
        // After the record count come name, size, release flag, persistence flag, files and
        // dependencies. Numbers are little-endian, so 7 is 07000000, and a text follows its
        // length, so "a" is 0161.
        VQ_BundleInfo first = new("a", 7, ["x"], BundlePersistent: false, CanRelease: true, ["b"]);
        Assert.Equal(
            "01000000 0161 07000000 01 00 01000000 0178 01000000 0162".Replace(" ", ""),
            Convert.ToHexString(Convert.FromBase64String(VQ_BundleMap.ToString([first])))
        );
        // The two records for "a" keep the first size, 7, and join their files. File "x" is also
        // listed by "b" but stays with "a".
        Map.ParseBundleMap(
            VQ_BundleMap.ToString([first, first with { Name = "b" }, new("a", 9, ["y"], true, false, [])])
        );
        Assert.True(
            Map.GetBundle("a") is { m_Size: 7, m_BundlePersistent: true, m_CanReleased: false, Files.Count: 2 }
        );
        Assert.Equal(("a", ""), (Map.GetBundleName("x"), Map.GetBundleName("Sword")));
    }

    [Fact]
    public void A_manifest_names_its_dependencies_without_folders_and_extensions() =>
        Assert.Equal(
            ["steel", "b"],
            new VQ_ManifestInfo { Dependencies = ["C:/a/steel.bundle", "b"] }.GetDependencies()
        );

    [Theory]
    [InlineData("not base64")]
    [InlineData("AgAAAAFhBwAAAAEAAQAAAAF4AQAAAAFi")] // It announces two records and has one.
    public void A_damaged_map_is_logged_and_leaves_the_tables_empty(string text)
    {
        Download(VQ_BundleInfoManager.BUNDLEMAP_FILE, text);
        Resources.InitLoader(() => Assert.Fail("The map was accepted."));
        Wait(1);
        Assert.StartsWith("Load Failure:", Assert.Single(Complaints));
        Assert.Equal("", Map.GetBundleName("x") + Map.GetBundleName("Sword"));
    }
}
