using Stage;

namespace Stage.Tests;

public sealed class WholeFileTests
{
    [Fact]
    public void Flushing_file_by_file_leaves_out_what_is_in_use()
    {
        string folder = Directory.CreateTempSubdirectory().FullName;
        WholeFile.Write(folder + "/below/a.txt", "a");
        File.CreateSymbolicLink(folder + "/b.txt", "missing");
        using (File.Open(folder + "/c.txt", FileMode.Create, FileAccess.Write, FileShare.None))
            WholeFile.FlushFiles(folder);
        Directory.Delete(folder, true);
    }
}
