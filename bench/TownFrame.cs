using BenchmarkDotNet.Attributes;
using Stage;
using Stage.Scenes;

namespace Bench;

/// <summary>
/// A frame of the sample's town at 1280 x 720, at each quality tier. Run it from the project's root, with a screen
/// and --inProcess; with LP_NUM_THREADS=0 the time is all that the processor spends.
/// </summary>
[MemoryDiagnoser]
public class TownFrame
{
    private string folder = "";
    private StageHost host = null!;

    [Params(0, 1, 2, 3)]
    public int Tier { get; set; }

    [GlobalSetup]
    public void Open()
    {
        folder = Directory.CreateTempSubdirectory("bench-").FullName;
        string source = Directory.CreateDirectory(Path.Combine(folder, "source")).FullName;
        string content = Path.Combine(folder, "content");
        foreach (string part in (string[])["town", "land", "environment", "shaders"])
            Directory.CreateSymbolicLink(Path.Combine(source, part), Path.GetFullPath("sample/" + part));
        File.WriteAllText(Path.Combine(source, "pack.json"), """{ "scenes": ["Town"] }""");
        if (Packer.ContentPacker.Pack(["content/boot", source], content) is [var error, ..])
            throw new InvalidDataException(error.ToString());
        host = new StageHost(new HostOptions(content, folder) { Step = 0.02f, Headless = false });
        Shader.EnableKeyword("_EMISSION_NEW"); // as the client does, for the lamps
        SceneManager.LoadScene("Town");
        host.Step();
        QualityX.QualitySettingX.Instance.SetGlobalQuality(Tier);
        Camera eye = Camera.Main!;
        ESystemDriver.Instance!.InitDriver(eye.Node);
        eye.FieldOfView = 52;
        (eye.Node.Position, eye.Node.EulerAngles) = (new(0, 3.3f, -15.3f), new(6, 0, 0));
        foreach (string chunk in (string[])["Square", "Meadow", "Shore", "Bay", "Fields", "Wood"])
            SceneManager.LoadScene(chunk, SceneLoadMode.Additive);
    }

    [GlobalCleanup]
    public void Close()
    {
        host.Dispose();
        Directory.Delete(folder, true);
    }

    [Benchmark]
    public void Frame() => host.Step();
}
