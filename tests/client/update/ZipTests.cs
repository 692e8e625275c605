using Stage;
using VQ.IO;

namespace Client.Tests;

/// <summary>Archives as tools use them: no program runs.</summary>
public sealed class ZipTests : IDisposable
{
    private readonly string folder = Directory.CreateTempSubdirectory("zip-test-").FullName;

    private string Out => folder + "/out";

    private string Archive(params string[] names)
    {
        File.WriteAllBytes(folder + "/a.zip", UpdateServer.Zipped([.. names.Select(name => (name, "new"))]));
        return folder + "/a.zip";
    }

    private string Unpacked =>
        string.Join(
            ' ',
            Directory
                .EnumerateFiles(Out, "*", SearchOption.AllDirectories)
                .Order(StringComparer.Ordinal)
                .Select(file => $"{Path.GetRelativePath(Out, file)}={File.ReadAllText(file)}")
        );

    [Theory]
    [InlineData(true, "a", "a=new b=new 文/c=new")]
    [InlineData(false, "a", "a=old b=new 文/c=new")]
    [InlineData(false, null, "a=old b=old 文/c=new")]
    public void What_is_there_is_overwritten_or_spared(bool overwrite, string? listed, string unpacked)
    {
        string zip = Archive("a", "b", "文\\c", "empty/");
        string[]? list = listed is null ? null : [listed];
        Action[] forms =
        [
            () => Assert.Equal(1, Native_Zip.UnZip(zip, Out, null, overwrite, list)),
            () => VQ_Zip.UnZip(File.OpenRead(zip), Out, null, overwrite, list),
        ];
        foreach (Action unpack in forms)
        {
            WholeFile.Write(Out + "/a", "old");
            WholeFile.Write(Out + "/b", "old");
            unpack();
            Assert.Equal(unpacked, Unpacked);
            Assert.True(Directory.Exists(Out + "/empty"));
            Directory.Delete(Out, true);
        }
    }

    [Theory]
    [InlineData("../x")]
    [InlineData("a/../../out2/x")]
    [InlineData(".")]
    public void An_archive_that_would_leave_its_folder_writes_nothing(string name)
    {
        Assert.True(Native_Zip.UnZip(Archive("a", name), Out, null, true, null) < 0);
        Assert.Equal([folder + "/a.zip"], Directory.GetFiles(folder, "*", SearchOption.AllDirectories));
    }

    [Fact]
    public void A_damaged_archive_is_a_failure_and_leaves_the_old_file()
    {
        WholeFile.Write(Out + "/a", "old");
        byte[] bytes = File.ReadAllBytes(Archive("a"));
        bytes.AsSpan(31, 4).Fill(0xff); // the first entry's data
        File.WriteAllBytes(folder + "/a.zip", bytes);
        Assert.True(Native_Zip.UnZip(folder + "/a.zip", Out, null, true, null) < 0);
        Assert.Equal("a=old", Unpacked);
    }

    [Fact]
    public void Files_are_packed_into_archives_of_a_bounded_size_and_come_back()
    {
        string[] texts = ["1111", "22", "3333", "44444444444", "5"];
        string[] files = [.. texts.Select(text => $"{folder}/in/d/{text[0]}")];
        foreach (var (file, text) in files.Zip(texts))
            WholeFile.Write(file, text);
        string[] archives = VQ_Zip.Zip(
            folder + "/part.zip",
            folder + "/in",
            files,
            8,
            6,
            VQ_Zip.CompressionMethodE.Deflated
        );
        Assert.True(SpinWait.SpinUntil(() => archives.All(File.Exists), 60_000));
        Assert.Equal(["d/1 d/2", "d/3", "d/4", "d/5"], archives.Select(Names));

        using ManualResetEventSlim done = new();
        VQ_Zip.AsyncUnZip(
            archives,
            Out,
            progress =>
            {
                if (progress == 1f)
                    done.Set();
            },
            null,
            null,
            false,
            null
        );
        Assert.True(done.Wait(60_000));
        Assert.Equal("d/1=1111 d/2=22 d/3=3333 d/4=44444444444 d/5=5", Unpacked);

        Assert.Equal(1, Native_Zip.ZipDir(folder + "/all.zip", folder + "/in", 9));
        Assert.Equal("d/1 d/2 d/3 d/4 d/5", Names(folder + "/all.zip"));
        Assert.Equal(1, Native_Zip.ZipFileList(folder + "/all.zip", folder + "/in", [files[0], "d/2"], 0));
        Assert.Equal("d/1 d/2", Names(folder + "/all.zip"));
        Assert.True(Native_Zip.ZipDir(folder + "/none.zip", folder + "/none", 1) < 0);
    }

    private static string Names(string archive)
    {
        List<string> names = [];
        VQ_Zip.UnZip(File.ReadAllBytes(archive), (name, _) => names.Add(name));
        return string.Join(' ', names);
    }

    [Fact]
    public void Bytes_come_back_from_gzip()
    {
        byte[] bytes = UpdateServer.Noise(1_500_000);
        Assert.Equal(bytes, VQ_Zip.DecompressBytes(VQ_Zip.CompressBytes(bytes)));
        Assert.Null(VQ_Zip.DecompressBytes(VQ_Zip.CompressBytes(null)));
    }

    public void Dispose() => Directory.Delete(folder, true);
}
