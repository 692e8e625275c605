/*
 * Packs a small set of sources once, starts the bundle loader on the result for each test and
 * offers helpers that request assets and step the game until they arrive. The constructor loads
 * the settings, switches bundles on and waits for InitLoader, so a derived test begins with a
 * ready loader. Answers to Request collect in Got, and Load and LoadScene build on the time limit
 * in Within.
 */
using Pack;
using Stage;
using Stage.Scenes;
using VQ.IO;
using VQ.Manager;
using VQ.Resource;

namespace Client.Tests;

/// <summary>
/// Starts the second loader generation on encrypted archives with a bundle map. The packaged resources are removed, so
/// that assets can only come from open archives.
/// </summary>
public abstract class SecondLoaderTest : HostTest
{
    /// <summary>
    /// The same text is packed as the game's settings and loaded by the constructor, so packing and
    /// reading use one key.
    /// </summary>
    private const string Ini = "[Engine]\nAssetKey=sixteen letters!\n";

    /// <summary>
    /// Steel is shared by Sword, Axe and the Camp scene. The three ring archives depend on each
    /// other in a circle: First in ring1 shows Green in ring2, Second there shows Blue in ring3,
    /// and Third there shows Red in ring1.
    /// </summary>
    private static readonly (string, string)[] Sources =
    [
        ("files/Config/Application.ini", Ini),
        (
            "pack.json",
            """
            { "bundleMap": true, "archives": {
                "notes": { "holds": ["notes/"] }, "kept": { "holds": ["kept/"], "permanent": true },
                "ring1": { "holds": ["ring1/"] }, "ring2": { "holds": ["ring2/"] }, "ring3": { "holds": ["ring3/"] } } }
            """
        ),
        ("notes/One.txt", "1"),
        ("notes/Two.txt", "2"),
        ("kept/Rules.txt", "rules"),
        ("things/Steel.png", ""),
        ("things/Sword.template.json", Showing("things/Steel")),
        ("things/Axe.template.json", Showing("things/Steel")),
        ("things/Rock.template.json", "{}"),
        ("ring1/Red.png", ""),
        ("ring2/Green.png", ""),
        ("ring3/Blue.png", ""),
        ("ring1/First.template.json", Showing("ring2/Green")),
        ("ring2/Second.template.json", Showing("ring3/Blue")),
        ("ring3/Third.template.json", Showing("ring1/Red")),
        (
            "world/Camp.scene.json",
            """{ "objects": [{ "name": "Anvil", "SpriteRenderer": { "Sprite": "things/Steel" } }] }"""
        ),
        ("world/Cave.scene.json", """{ "objects": [] }"""),
    ];

    /// <summary>
    /// Packing is done on first use and the folder is then shared by the derived classes, so a test
    /// must not change it. Use Download to replace a file.
    /// </summary>
    private static readonly Lazy<string> Content = new(PackSources);

    protected readonly List<(string Name, StageObject? Object)> Got = [];

    protected SecondLoaderTest()
        : base(Content.Value, step: 0.1f)
    {
        VQ_Config.GetInstance().LoadConfigINI(System.Text.Encoding.UTF8.GetBytes(Ini));
        // This setting picks the loader, so it has to come before InitLoader.
        Resources.EnableUseBundle = true;
        bool isReady = false;
        Resources.InitLoader(() => isReady = true);
        StepUntil(() => isReady);
    }

    protected static VQ_ResourceManagerNew Resources => VQ_ResourceManagerNew.Instance;
    protected static VQ_BundleLoaderManager Loader => VQ_BundleLoaderManager.Instance;
    protected static VQ_ArchiveCache Cache => Loader.CacheManager.Cache;
    protected static VQ_BundleInfoManager Map => VQ_BundleInfoManager.Instance;
    /// <summary>
    /// Sorted, so that a comparison does not depend on the order in which archives were opened.
    /// </summary>
    protected static string[] OpenFiles => [.. AssetArchive.GetAllLoaded().Select(archive => archive.Name).Order()];

    protected string[] Complaints => [.. Log.Where(line => line.Kind != LogKind.Log).Select(line => line.Text)];

    /// <summary>
    /// A null instance, or one without a SpriteRenderer, throws instead of giving false.
    /// </summary>
    protected static bool ShowsSprite(StageObject? instance) =>
        ((SceneObject)instance!).GetComponent<SpriteRenderer>()!.Sprite != null;

    /// <summary>Puts a file into the data folder, where it hides the packaged one.</summary>
    protected static void Download(string file, string text) =>
        WholeFile.Write($"{AppFrame.Util.DataPath}AssetArchives/{file}", text);

    protected void Request(string name, bool isAsync = true, int priority = 0) =>
        Resources.LoadAsset(name, (asset, result) => Got.Add((asset, result)), priority, isAsync);

    protected StageObject? Load(string name, bool isAsync = true)
    {
        // The first answer after this point is taken as the result, so no earlier request may
        // still be waiting, or its asset would be returned.
        int before = Got.Count;
        Request(name, isAsync);
        Within(40, () => Got.Count > before);
        return Got[before].Object;
    }

    protected void LoadScene(string name, SceneLoadMode mode = SceneLoadMode.Single, bool isAsync = true)
    {
        bool isDone = false;
        Resources.LoadScene(name, () => isDone = true, isAsync, mode, 0);
        Within(40, () => isDone);
    }

    /// <summary>
    /// The constructor sets a step of 0.1 seconds, so one second is ten frames.
    /// </summary>
    protected void Wait(int seconds) => Frames(seconds * 10);

    /// <summary>Steps until the condition holds, for at most that much game time.</summary>
    protected void Within(int seconds, Func<bool> condition)
    {
        // The condition is tested before the first step, so an answer given inside the call costs
        // no frame. A limit of 40 seconds allows 400 steps.
        for (int frames = 0; !condition(); frames++)
        {
            Assert.True(frames < seconds * 10, "Still waiting.\n" + string.Join('\n', Complaints));
            Host.Step();
        }
    }

    private static string Showing(string sprite) => $$"""{ "SpriteRenderer": { "Sprite": "{{sprite}}" } }""";

    private static string PackSources()
    {
        string content = PackedContent.From(source => ArchiveTest.Write(source, Sources), BundleMap.Write);
        // Without this file an asset missing from the archives cannot be found elsewhere.
        File.Delete(content + "/resources.pack");
        return content;
    }
}
