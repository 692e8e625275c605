/*
 * Plays a scripted journey through a dozen scenes twice and checks that the second round shows the
 * same pictures and holds the same archives as the first. The Lua script does the travelling and
 * prints one line per hall and a "rest" line with the archive counts after each round. The C# test
 * starts the client, waits for both rests and compares the printed lines. Two subclasses run it,
 * once with the game's files packaged and once with them downloaded as archives, and the expected
 * pictures are the same for both.
 */
using Stage;
using VQ.AB;

namespace Client.Tests;

/// <summary>
/// A game of many scenes and windows. It goes through all of them twice, and must find the same things whether they are
/// packaged or came in archives.
/// </summary>
public abstract class TravelTest : GameTest
{
    private const int Halls = 12;

    /// <summary>
    /// Enter loads the scene's archive first, then the scene, and only then releases the archive of
    /// the hall before. As previous survives between rounds, Hall12 is released when round two
    /// enters Hall1, and the last hall's archive is still held at each rest. The icon is given back
    /// by path, which balances its LoadAsset; without that its count would grow with each round.
    /// </summary>
    private const string Script = """
        local Resources, Views = VQ.Manager.VQ_ResourceManager, VQ.Manager.VQ_ViewManager
        local Archives, Clones = VQ.AB.VQ_ResourceManager_AB.GetInstance(), VQ.AB.VQ_SceneObject_AB
        local previous

        local function Picture(object) return object:GetComponent(Stage.UI.Image).Sprite.Name end

        local function Enter(hall)
            local isOpen, guard
            Resources.GetInstance():LoadScene("Hall" .. hall, function() isOpen = true end)
            while not isOpen do WaitFrames(1) end
            WaitFor(Stage.Scenes.SceneManager.LoadSceneAsync("Hall" .. hall))
            if previous then Archives:UnLoadSceneBundle(previous) end
            previous = "Hall" .. hall

            local map, news = Views.Open("UI/Map", {}), Views.Open("UI/News" .. hall, {})
            Clones.CreateInstantiateLua("people/Guard" .. hall)
            Clones.CreateInstantiateAsyncLua("people/Guard" .. hall, function(copy) guard = copy end)
            while not guard do WaitFrames(1) end
            local icon = Resources.LoadAsset("icons/Guard" .. hall, 1)
            local seen = { Stage.SceneObject.Find("Wall"), map.Node:Find("Place"), news, guard }
            for i, object in ipairs(seen) do seen[i] = Picture(object) end
            print("> " .. table.concat(seen, " ") .. " " .. icon.Name)
            Resources.GetInstance():UnloadAsset("icons/Guard" .. hall)
        end

        GameSDK = { OnScreenChangedWithNative = function() return false end }
        GameMain = { OnApplicationFocus = function() end }
        function GameMain.StartUp()
            StartRoutine(function()
                for round = 1, 2 do
                    for hall = 1, HALLS do Enter(hall) end
                    WaitReal(35) -- the client looks for destroyed clones every 30 seconds
                    print("> rest " .. Archives:ToString())
                end
            end)
        end
        """;

    /// <summary>
    /// HALLS in the script is replaced by the number here, so the Lua loop and the generated files
    /// can't disagree.
    /// </summary>
    private static readonly (string Path, string Text)[] Game =
    [
        ("pack.json", """{ "archives": { "icons": { "holds": ["icons/"] } } }"""),
        ("scripts/Main.lua", "function Main() end"),
        ("scripts/Logic/Network.lua", "Network = {}"),
        ("scripts/Logic/GameMain.lua", Script.Replace("HALLS", $"{Halls}")),
        ("pictures/map.picture.json", Picture),
        (
            "UI/Map.template.json",
            """{ "RectNode": {}, "children": [{ "name": "Place", "RectNode": {}, "Image": { "Sprite": "pictures/map" } }] }"""
        ),
        .. Enumerable.Range(1, Halls).SelectMany(Hall),
    ];

    /// <summary>
    /// It must stay a constant: static fields are initialised from top to bottom, so as a readonly
    /// field it would still be null when Game above uses it.
    /// </summary>
    private const string Picture = """{ "Size": [8, 8], "Shapes": [{ "Box": [0, 0, 8, 8] }] }""";

    /// <summary>
    /// Wall, armour and icon have the same shape but different names, because the script identifies
    /// what it sees by sprite name. The news window shares its icon with the script's own LoadAsset
    /// call, so two users hold the same picture.
    /// </summary>
    private static (string, string)[] Hall(int number) =>
        [
            ($"pictures/wall{number}.picture.json", Picture),
            ($"pictures/armour{number}.picture.json", Picture),
            ($"icons/Guard{number}.picture.json", Picture),
            (
                $"scenes/Hall{number}.scene.json",
                $$"""{ "objects": [{ "name": "Eye", "Camera": {}, "CameraData": {} }, { "name": "Wall", "RectNode": {}, "Image": { "Sprite": "pictures/wall{{number}}" } }] }"""
            ),
            (
                $"people/Guard{number}.template.json",
                $$"""{ "RectNode": {}, "Image": { "Sprite": "pictures/armour{{number}}" } }"""
            ),
            (
                $"UI/News{number}.template.json",
                $$"""{ "RectNode": {}, "Image": { "Sprite": "icons/Guard{{number}}" } }"""
            ),
        ];

    private readonly bool isShipped;

    /// <summary>
    /// The packaged variant passes the files to the base class. The other starts with none, writes
    /// them to a folder and downloads that as archives before the client starts.
    /// </summary>
    protected TravelTest(bool isShipped)
        : base(isShipped ? [] : Game)
    {
        this.isShipped = isShipped;
        if (!isShipped)
            return;
        ArchiveTest.Write(Folder + "/game", Game);
        Download("", Folder + "/game");
    }

    [Fact]
    public void All_is_found_and_nothing_is_left_behind()
    {
        List<string> complaints = [];
        // Subscribed before the start, so that complaints during start-up count too.
        DebugLog.Hinted += complaints.Add;
        Player.ClientProgram.Start(Host);
        string[] Rests() => [.. Heard.Where(line => line.StartsWith("rest"))];
        StepUntil(() => Rests().Length == 2, "the end of the journey");
        DebugLog.Hinted -= complaints.Add;
        Assert.Empty(complaints);

        // The order follows the script's table: wall, map, news, guard, then the separately loaded
        // icon. Hall 3 gives "wall3 map Guard3 armour3 Guard3".
        IEnumerable<string> round = Enumerable
            .Range(1, Halls)
            .Select(hall => $"wall{hall} map Guard{hall} armour{hall} Guard{hall}");
        Assert.Equal(round.Concat(round), Heard.Where(line => !line.StartsWith("rest")));
        // Equal counts at both rests mean that a full round leaves nothing more behind than the
        // one before.
        Assert.Equal(Rests()[0], Rests()[1]);
        // The lines are sorted because only the set of archives and their counts matters, not the
        // order in which they are listed.
        string[][] archives =
        [
            .. Log.Select(line => line.Text)
                .Where(text => text.StartsWith("[ VQ_BundleLoader ]"))
                .Select(text => text.Split('\n').Order().ToArray()),
        ];
        Assert.Equal(archives[0], archives[1]);
        // The last hall's scene is still open and counted once, but only when the files came in
        // archives. Hall1 was left long before and must be gone in both variants.
        Assert.Equal(isShipped, archives[0].Contains($"1 | hall{Halls}"));
        Assert.DoesNotContain("1 | hall1", archives[0]);
    }
}

public sealed class PackagedTravelTests() : TravelTest(isShipped: false);

public sealed class ShippedTravelTests() : TravelTest(isShipped: true);
