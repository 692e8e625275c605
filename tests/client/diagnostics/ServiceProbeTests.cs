/*
 * Covers a loader whose archives cannot be opened and a converter that writes its results beside
 * the script files, both worked through their buttons.
 */
using CustomSVC;
using Stage;

namespace Client.Tests;

/// <summary>What the workshop's tours do not show: failures, and the files that a probe writes.</summary>
public sealed class ServiceProbeTests : ProbeTest
{
    [Fact]
    public void An_archive_that_does_not_open_is_an_error_and_the_next_one_is_tried()
    {
        LoadDemo probe = Add<LoadDemo>(probe => probe.m_ShaderBundles = ["one", "two"]);
        Frames(1);
        // Drops what was logged during the first frame, so only failures caused by the buttons are
        // compared.
        Log.Clear();
        Press("Load Scene", "Load Shader 0", "Missing", "Missing");
        Assert.Equal(["WWW Error1:", "WWW Error1:", "WWW Error1:"], Errors);
    }

    [Fact]
    public void Script_files_are_converted_beside_their_sources_once_there_is_a_folder()
    {
        WholeFile.Write(Folder + "/lua/ui/Bag.bytes", "return 1");
        WholeFile.Write(Folder + "/lua/Old.bytes.jm", "return 2");
        Test_LuaEncryp probe = Add<Test_LuaEncryp>();
        // With no folder set, the button must do nothing and log no error.
        Press("Gzip 压缩");
        Assert.Empty(Errors);

        probe.ScriptFolder = Folder + "/lua";
        Press("加密", "解密", "Gzip 压缩", "Gzip 解压缩");
        Assert.Equal("return 1", File.ReadAllText(Folder + "/lua/ui/Bag.bytes.ys.jys"));
        Assert.Equal("return 2", File.ReadAllText(Folder + "/lua/Old.bytes.jm.hy"));
        // The two sources, the two results above and the .ys file between compression and
        // unpacking make five; the encryption button adds none.
        Assert.Equal(5, Directory.GetFiles(Folder + "/lua", "*", SearchOption.AllDirectories).Length);
    }
}
