/*
 * Checks that a file is replaced as a whole or not at all, and that flushing a folder copes with
 * entries it cannot open. Each test works in its own temporary folder and deletes it at the end.
 * The content can be given as text or as a callback that writes to a stream, and the callback lets
 * a test fail or interfere halfway.
 */
using Stage;

namespace Stage.Tests;

public sealed class WholeFileTests
{
    [Fact]
    public void Content_that_ends_half_way_leaves_the_old_file_and_nothing_else()
    {
        string folder = Directory.CreateTempSubdirectory().FullName;
        WholeFile.Write(folder + "/a.txt", "old");
        Assert.Throws<EndOfStreamException>(() =>
            WholeFile.Write(
                folder + "/a.txt",
                to =>
                {
                    to.Write("new"u8);
                    throw new EndOfStreamException();
                }
            )
        );
        // Single also proves that no partly written file remains beside the old one.
        Assert.Equal("old", File.ReadAllText(Assert.Single(Directory.GetFiles(folder))));
        Directory.Delete(folder, true);
    }

    [Fact]
    public void Whoever_writes_a_file_is_not_disturbed_by_a_second_writer()
    {
        string folder = Directory.CreateTempSubdirectory().FullName;
        WholeFile.Write(
            folder + "/a.txt",
            to =>
            {
                // The outer write is still in progress here. The inner one must fail with an
                // IOException and leave the outer content intact.
                Assert.Throws<IOException>(() => WholeFile.Write(folder + "/a.txt", "second"));
                to.Write("first"u8);
            }
        );
        Assert.Equal("first", File.ReadAllText(folder + "/a.txt"));
        Directory.Delete(folder, true);
    }

    [Fact]
    public void Flushing_file_by_file_leaves_out_what_is_in_use()
    {
        string folder = Directory.CreateTempSubdirectory().FullName;
        WholeFile.Write(folder + "/below/a.txt", "a");
        // A link without a target cannot be opened, and the file below is locked by its open
        // handle. The test passes if the flush returns without throwing.
        File.CreateSymbolicLink(folder + "/b.txt", "missing");
        using (File.Open(folder + "/c.txt", FileMode.Create, FileAccess.Write, FileShare.None))
            WholeFile.FlushFiles(folder);
        Directory.Delete(folder, true);
    }
}
