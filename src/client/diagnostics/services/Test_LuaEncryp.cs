using VQ.IO;

/// <summary>
/// Buttons that run every script file of a folder through the encoder and decoder hooks and through gzip. Each result
/// is written beside its source. The first file that fails ends the run.
/// </summary>
public class Test_LuaEncryp : ScriptComponent
{
    /// <summary>The folder with the scripts, subfolders included. While it is empty the buttons do nothing.</summary>
    public string ScriptFolder { get; set; } = "";

    protected override void EachGuiPass()
    {
        if (GuiLayout.Button("加密"))
            foreach (string file in Files("*.bytes"))
                VQ_Base.LuaEncryp(file, file + ".jm");
        if (GuiLayout.Button("解密"))
            foreach (string file in Files("*.bytes.jm"))
                WholeFile.Write(file + ".hy", VQ_Base.LuaDecode(File.ReadAllBytes(file)));
        if (GuiLayout.Button("Gzip 压缩"))
            Convert("*.bytes", ".ys", VQ_Zip.CompressBytes);
        if (GuiLayout.Button("Gzip 解压缩"))
            Convert("*.bytes.ys", ".jys", VQ_Zip.DecompressBytes);
    }

    private string[] Files(string pattern) =>
        string.IsNullOrEmpty(ScriptFolder)
            ? []
            : Directory.GetFiles(ScriptFolder, pattern, SearchOption.AllDirectories);

    private void Convert(string pattern, string suffix, Func<byte[], byte[]?> convert)
    {
        foreach (string file in Files(pattern))
        {
            byte[] input = File.ReadAllBytes(file);
            byte[] output = convert(input)!;
            DebugLog.Error($"{input.Length} _ {output.Length}");
            WholeFile.Write(file + suffix, output);
        }
    }
}
