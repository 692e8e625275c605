/*
 * Packs JSON, text, picture and script sources with ContentPacker, then either loads the result
 * through the host and checks the objects or checks the errors that packing returns. The
 * constructor packs Files before the host starts, so tests of loading share that content, while
 * tests of errors write their own sources through PackInto into separate folders. Boss and Check
 * belong together: one writes the values that the other expects. Dispose ends the host and then
 * removes the folder made for it.
 */
using System.Text;
using Packer;
using Stage.Assets;
using Stage.Content;
using Stage.Scenes;

namespace Stage.Tests;

public sealed class ContentTests : HostTest
{
    /// <summary>
    /// In references, "#" is the object itself, "#Arm/Hand:Everything" a component found by path,
    /// and "#hand id" an object found by its id; a text without "#" names another asset. Check
    /// expects these values one by one, so a change here needs one there.
    /// </summary>
    internal const string Boss = """
        {
          "tag": "Boss", "layer": "Monster",
          "RectNode": { "AnchoredPosition": [3, 4], "SizeDelta": [50, 60], "LocalScale": [2, 2, 2] },
          "Everything": {
            "Flag": true, "Whole": -5, "Long": 9007199254740993, "Small": 255, "Number": 0.1, "Text": "“ß”", "Mood": "Angry",
            "Flat": [1, 2], "Space": [1, 2, 3], "Turn": [0, 90, 0], "Tint": "#ff000080", "Pixel": [0, 1, 0], "Box": { "Width": 4 },
            "Range": { "To": 9 }, "Curve": { "Keys": [[0, 0, 0, 2], [1, 1, 0, 0]] },
            "Loot": { "Item": "sword", "Bonus": { "Item": "gem", "Place": "#Hand" } }, "Loots": [{ "Count": 3 }, null],
            "Fade": { "AlphaKeys": [[0, 0], [1, 1]] }, "Grid": [["a"], ["b", "c"]], "Maybe": 2, "Switched": [["#Arm", "SetActive"]],
            "Deeds": [{ "class": "Walk", "Time": 1 }, { "class": "Repeat", "Body": { "class": "Walk", "Goal": "#Hand" } }],
            "Numbers": [3, 1, 2], "Moods": ["Angry", "Calm"],
            "Target": "#", "Friend": "#Arm/Hand:Everything", "Nodes": ["#Arm", "#hand id"],
            "Script": "texts/hello", "Other": "Boss", "Table": "tables/one", "hidden": 6, "Setter": "once"
          },
          "children": [{ "name": "Arm", "active": false, "children": [{ "name": "Hand", "id": "hand id", "Everything": {} }] }]
        }
        """;

    /// <summary>
    /// Tables one and two refer to each other, so loading has to cope with a circle. Single is Pair
    /// with its camera taken away, and the scene holds Boss twice, once with changes to its root
    /// and to the hand below it.
    /// </summary>
    internal static readonly (string Path, string Text)[] Files =
    [
        ("Boss.template.json", Boss),
        ("texts/hello.txt", "hello"),
        ("tables/one.asset.json", """{ "class": "Table", "Rows": [{ "Item": "a" }], "Next": "tables/two" }"""),
        ("tables/two.asset.json", """{ "class": "Table", "Next": "tables/one" }"""),
        ("Pair.template.json", """{ "Camera": {}, "Everything": { "Friend": "#" } }"""),
        ("Single.template.json", """{ "template": "Pair", "Camera": null }"""),
        (
            "world/game.scene.json",
            """
            { "objects": [ { "name": "Camp", "children": [
                { "template": "Boss", "name": "First", "Everything": { "Whole": 1 }, "changes": { "Arm/Hand": { "name": "Fist", "Everything": { "Whole": 2 } } } },
                { "template": "Boss" } ] } ] }
            """
        ),
    ];

    /// <summary>
    /// For sources that must pack cleanly: works in a new temporary folder and returns its out
    /// folder, from which Dispose later finds the parent to delete.
    /// </summary>
    internal static string Pack(params (string Path, string Text)[] files)
    {
        string root = Directory.CreateTempSubdirectory("stage-content-").FullName;
        var errors = PackInto(root, files);
        Assert.Empty(errors);
        return Path.Combine(root, "out");
    }

    /// <summary>
    /// Writes the texts below root/source and packs that whole folder into root/out. Sources
    /// already there are packed too, which is how tests add pictures that cannot be given as text.
    /// Errors are returned, not asserted, so callers can expect them.
    /// </summary>
    internal static IReadOnlyList<SourceError> PackInto(string root, params (string Path, string Text)[] files)
    {
        foreach (var (path, text) in files)
        {
            string file = Path.Combine(root, "source", path);
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            File.WriteAllText(file, text);
        }
        return ContentPacker.Pack([Path.Combine(root, "source")], Path.Combine(root, "out"));
    }

    /// <summary>
    /// The argument is evaluated before the base constructor runs, so the content is on disk when
    /// the host starts.
    /// </summary>
    public ContentTests()
        : base(Pack(Files)) { }

    public override void Dispose()
    {
        // The host stops before its content is deleted. Its content is the out folder, so deleting
        // the parent removes the sources as well.
        base.Dispose();
        Directory.Delete(Path.GetDirectoryName(Host.Options.Content)!, true);
    }

    [Fact]
    public void Every_kind_of_field_survives_packing_loading_and_copying()
    {
        var template = PackagedResources.Load<SceneObject>("Boss")!;
        Assert.Same(template, PackagedResources.Load<SceneObject>("Boss"));
        SceneObject copy = StageObject.Instantiate(template);
        // The template is checked against itself first, so a fault in packing or loading shows up
        // before one in copying.
        Check(template, template);
        Check(copy, template);
        Assert.Equal(1, copy.GetComponent<Everything>()!.SetterCalls);
        // The event calls SetActive on Arm with true. Only the copy's arm may wake: if the
        // template's did, the copied event would still point into the template.
        copy.GetComponent<Everything>()!.Switched.Invoke(true);
        Assert.Equal(
            (true, false),
            (copy.Node.Find("Arm")!.Owner.ActiveSelf, template.Node.Find("Arm")!.Owner.ActiveSelf)
        );
        // A nested record has to be copied too; a shared one would turn the template's 3 into 4.
        copy.GetComponent<Everything>()!.Loots[0].Count = 4;
        Assert.Equal(3, template.GetComponent<Everything>()!.Loots[0].Count);
        Assert.DoesNotContain(Log, line => line.Kind != LogKind.Log);
    }

    /// <summary>
    /// Takes either the template or a copy of it. References within the template must lead to
    /// objects below o itself, so a copy that still points into the template fails.
    /// </summary>
    private static void Check(SceneObject o, SceneObject template)
    {
        Everything e = o.GetComponent<Everything>()!;
        var hand = o.Node.Find("Arm/Hand")!;
        Assert.Equal(("Boss", "Boss", 12), (o.Name, o.Tag, o.Layer));
        Assert.Equal(
            (new Vector2(3, 4), new Vector2(50, 60), 2f),
            (((RectNode)o.Node).AnchoredPosition, ((RectNode)o.Node).SizeDelta, o.Node.LocalScale.X)
        );
        Assert.False(o.Node.Find("Arm")!.Owner.ActiveSelf);
        // The long is 2 to the power of 53 plus 1, which a double cannot hold, so it shows that
        // whole numbers are not rounded on their way.
        Assert.Equal(
            (true, -5, 9007199254740993, (byte)255, 0.1f, "“ß”", Mood.Angry),
            (e.Flag, e.Whole, e.Long, e.Small, e.Number, e.Text, e.Mood)
        );
        Assert.Equal((new Vector2(1, 2), new Vector3(1, 2, 3), Quaternion.Euler(0, 90, 0)), (e.Flat, e.Space, e.Turn));
        // Parts left out are filled in: the hex alpha 80 is 128 of 255, a pixel of three numbers
        // is opaque, and a box given only a width has zeros elsewhere.
        Assert.Equal(
            (new Color(1, 0, 0, 128 / 255f), new Color32(0, 255, 0, 255), new Rect(0, 0, 4, 0)),
            (e.Tint, e.Pixel, e.Box)
        );
        Assert.Equal((1f, 9f), (e.Range.From, e.Range.To));
        // The first key leaves with slope 2 and the second arrives with slope 0. Halfway, the
        // cubic gives 0.5 × 1 + 0.125 × 2 = 0.75; without the slope it would be 0.5.
        Assert.Equal(0.75f, e.Curve.Evaluate(0.5f), 5);
        Assert.Equal(("sword", 1, "gem"), (e.Loot!.Item, e.Loot.Count, e.Loot.Bonus!.Item));
        Assert.Same(hand, e.Loot.Bonus.Place);
        Assert.Equal(3, e.Loots[0].Count);
        Assert.Null(e.Loots[1]);
        Assert.Equal(1, Assert.IsType<Walk>(e.Deeds[0]).Time);
        // The deeds keep their own classes at both levels, and the reference inside the nested one
        // is followed as well.
        Assert.Same(hand, Assert.IsType<Walk>(Assert.IsType<Repeat>(e.Deeds[1]).Body).Goal);
        Assert.Equal([3, 1, 2], e.Numbers);
        Assert.Equal([Mood.Angry, Mood.Calm], e.Moods);
        Assert.Equal((0.25f, "c", 2f), (e.Fade.Evaluate(0.25f).A, e.Grid[1][1], e.Maybe));
        Assert.Same(hand.Parent!.Owner, e.Switched.GetPersistentTarget(0));
        Assert.Same(o, e.Target);
        Assert.Same(hand.GetComponent<Everything>(), e.Friend);
        Assert.Equal([o.Node.Find("Arm")!, hand], e.Nodes);
        Assert.Equal("hello", e.Script!.Text);
        Assert.Equal((6, 7, "once"), (e.Hidden, e.Untold, e.Setter));
        Assert.Same(PackagedResources.Load<Table>("tables/one"), e.Table);
        // From one to two and back must end at the same object, not at a second copy of table one.
        Assert.Same(e.Table, e.Table!.Next!.Next);
        // A template's reference to itself is one to its own root, which a copy follows.
        Assert.Same(ReferenceEquals(o, template) ? template : o, e.Other);
    }

    [Fact]
    public void Hooks_run_when_the_copy_is_complete_and_in_place()
    {
        var template = PackagedResources.Load<SceneObject>("Boss")!;
        SceneObject parent = new("parent");
        parent.Node.Position = new(10, 0, 0);
        // The position is meant in the world: below a parent at 10, the hook still has to see 7,
        // not 17.
        SceneObject copy = StageObject.Instantiate(template, new Vector3(7, 0, 0), Quaternion.Identity, parent.Node);
        Assert.Equal(["created True 7"], copy.GetComponent<Everything>()!.Heard);
        // Loading a template does not run its hooks, so its list stays empty.
        Assert.Empty(template.GetComponent<Everything>()!.Heard);
    }

    [Fact]
    public void A_scene_holds_changed_copies_of_templates()
    {
        // The scene goes by its file name alone, without the folder world.
        Assert.Equal(["game"], Host.Scenes.BuildList);
        SceneManager.LoadScene("game");
        // The scene's objects are looked up only after a frame has passed.
        Frames(1);
        Everything first = SceneObject.Find("Camp/First")!.GetComponent<Everything>()!;
        Everything second = SceneObject.Find("Camp/Boss")!.GetComponent<Everything>()!;
        Assert.Equal((1, -5), (first.Whole, second.Whole));
        // The friend was written as the path Arm/Hand, yet it must still be found after the
        // changes rename the hand to Fist. The second copy keeps the name Hand and a Whole of 0,
        // so the changes stay with the first.
        Assert.Equal(("Fist", 2), (first.Friend!.Name, first.Friend.Whole));
        Assert.Equal(("Hand", 0), (second.Friend!.Name, second.Friend.Whole));
        Assert.Same(second.Node.Find("Arm/Hand"), second.Nodes[1]);
    }

    [Fact]
    public void References_hold_when_a_component_is_taken_away()
    {
        // Pair lists a camera before Everything, and Single removes the camera with null. The
        // component's place among the others shifts, and its reference to itself must not go
        // astray with it.
        var left = (Everything)Assert.Single(PackagedResources.Load<SceneObject>("Single")!.Components);
        Assert.Same(left, left.Friend);
    }

    [Fact]
    public void Resources_are_found_by_exact_path_or_by_folder()
    {
        Assert.Null(PackagedResources.Load("boss"));
        // Asking for a component type gives the component on the template's root instead of the
        // object.
        Assert.IsType<Everything>(PackagedResources.LoadAsync("Boss", typeof(Everything)).Loaded);
        Assert.Equal(["one", "two"], PackagedResources.LoadAll("tables").Select(table => table.Name));
        // A folder has to match as a whole: "table" is only the beginning of "tables" and finds
        // nothing.
        Assert.Empty(PackagedResources.LoadAll("table"));
    }

    [Fact]
    public void A_camera_that_the_UI_camera_would_paint_over_is_an_error()
    {
        IReadOnlyList<SourceError> errors = PackInto(
            Path.Combine(Folder, "cameras"),
            ("UI.template.json", "{}"),
            ("Rig.template.json", """{ "children": [{ "name": "Eye", "Camera": {} }] }"""),
            ("a.scene.json", "{ \"objects\": [{ \"Camera\": {}, \"CameraData\": {} },\n { \"template\": \"Rig\" }] }")
        );
        Assert.StartsWith(
            "a.scene.json(2): The camera of \"Eye\" needs \"CameraData\"",
            Assert.Single(errors).ToString()
        );
    }

    [Theory]
    [InlineData(
        "a.template.json",
        "{\n \"Everythin\": {} }",
        "a.template.json(2): There is no component \"Everythin\". Is it \"Everything\"?"
    )]
    [InlineData(
        "a.template.json",
        "{ \"Everything\": {\n\n \"flag\": true } }",
        "a.template.json(3): Everything has no field \"flag\". Is it \"Flag\"?"
    )]
    [InlineData(
        "a.template.json",
        "{ \"Everything\": {\n \"Whole\": 1.5 } }",
        "a.template.json(2): Everything.Whole: 1.5 stands where a whole number that fits Int32 belongs."
    )]
    [InlineData(
        "a.template.json",
        "{ \"Everything\": {\n \"Loot\": { \"Itm\": 1 } } }",
        "a.template.json(2): Everything.Loot: Loot has no field \"Itm\". Is it \"Item\"?"
    )]
    [InlineData(
        "a.template.json",
        "{ \"Everything\": { \"Friend\": \n \"#Nobody\" } }",
        "a.template.json(2): Everything.Friend: There is no object \"Nobody\" in this file."
    )]
    [InlineData(
        "a.template.json",
        "{ \"Everything\": { \"Script\": \n \"texts/none\" } }",
        "a.template.json(2): There is no TextAsset \"texts/none\"."
    )]
    [InlineData(
        "a.template.json",
        "{ \"template\": \"a\" }",
        "a.template.json(1): The template \"a\" contains itself."
    )]
    [InlineData("a.template.json", "{\n \"name\": \"x\" \"tag\" }", "a.template.json(2): ")]
    [InlineData("a.asset.json", "{ \"class\": \"Tabel\" }", "a.asset.json(1): There is no asset class \"Tabel\".")]
    [InlineData(
        "a.template.json",
        "{ \"Everything\": { \"Number\": true } }",
        "a.template.json(1): Everything.Number: true stands where a number belongs."
    )]
    [InlineData(
        "a.template.json",
        "{ \"Everything\": {\n \"Curve\": { \"Keys\": null } } }",
        "a.template.json(2): Everything.Curve: "
    )]
    [InlineData("a.scene.json", "{ \"objects\": [],\n \"object\": [] }", "a.scene.json(2): A scene has no \"object\".")]
    [InlineData("a.asset.json", "{ \"class\": \"Mesh\", \"Shapes\": null }", "a.asset.json(1): \"Shapes\" is a list.")]
    [InlineData(
        "a.picture.json",
        "{ \"Size\": [8, 8], \"Shapes\": [\n null] }",
        "a.picture.json(2): A shape is a record."
    )]
    [InlineData(
        "a.picture.json",
        "{ \"Size\": [8, 8], \"Shapes\": [{ \"Path\": \"round\" }] }",
        "a.picture.json(1): \"round\" is no path."
    )]
    [InlineData(
        "pack.json",
        "{ \"archives\": { \"a\": { \"holds\": [], \"permanant\": true } } }",
        "pack.json(1): An archive has no \"permanant\"."
    )]
    [InlineData("pack.json", "{ \"scenes\": [\"Lost\"] }", "pack.json: There is no scene \"Lost\".")]
    [InlineData(
        "scripts/UI/Bag.lua",
        "local a = 1\nif a = 1 then end",
        "scripts/UI/Bag.lua(2): 'then' expected near '='"
    )]
    [InlineData(
        "a.asset.json",
        "{ \"class\": \"SceneMaterial\", \"Shader\": \"Stage/Lit\", \"_MainTex_ST\": [1, 1, 0, 0],\n \"_color\": \"#ff0000\" }",
        "a.asset.json(2): The shader \"Stage/Lit\" has no \"_color\". It has _MainTex, "
    )]
    [InlineData(
        "a.asset.json",
        "{ \"class\": \"SceneMaterial\", \"Shader\": \"Stage/Lit\",\n \"_Color\": \"red\" }",
        "a.asset.json(2): \"_Color\" of the shader \"Stage/Lit\" needs a number, a list of numbers or a colour"
    )]
    [InlineData(
        "a.asset.json",
        "{ \"class\": \"SceneMaterial\", \"Shader\": \"Stage/Lit\",\n \"_MainTex\": \"#ff0000\" }",
        "a.asset.json(2): \"_MainTex\" of the shader \"Stage/Lit\" needs the path of a texture"
    )]
    [InlineData(
        "a.template.json",
        "{ \"SceneNode\": {\n \"LocalPosition\": [1e400, 0, 0] } }",
        "a.template.json(2): This number is too large."
    )]
    [InlineData(
        "a.template.json",
        "{ \"SceneNode\": {\n \"LocalPosition\": [1e39, 0, 0] } }",
        "a.template.json(2): SceneNode.LocalPosition: 1E+39 stands where a number below 3.4e38 belongs."
    )]
    [InlineData(
        "a.asset.json",
        "{ \"class\": \"Mesh\", \"Shapes\": [\n { \"Shape\": \"Cylinder\", \"Sides\": 1000000 }] }",
        "a.asset.json(2): \"Sides\" lie between 3 and 512."
    )]
    [InlineData("a.ttf", "These are no glyphs.", "a.ttf: This is no font")]
    public void An_error_names_file_and_line(string path, string text, string error)
    {
        string root = Path.Combine(Folder, "errors");
        // One mistake has to give exactly one error, without others that follow from it.
        Assert.StartsWith(error, Assert.Single(PackInto(root, (path, text))).ToString());
        // An error must also keep the pack file from being written.
        Assert.False(File.Exists(Path.Combine(root, "out", ContentStore.PackName)));
    }

    [Fact]
    public void Templates_that_double_thirty_times_are_an_error_with_its_place()
    {
        var files = Enumerable
            .Range(0, 30)
            .Select(i =>
                (
                    $"{i:00}.template.json",
                    $$"""{ "children": [{ "template": "{{i + 1:00}}" },{{'\n'}}{ "template": "{{i + 1:00}}" }] }"""
                )
            );
        Assert.Contains(
            PackInto(Path.Combine(Folder, "doubled"), [.. files, ("30.template.json", "{}")]),
            error => error.ToString() == "15.template.json(2): With this template the file holds over 50000 objects."
        );
    }

    [Fact]
    public void A_picture_that_no_player_would_see_whole_is_an_error()
    {
        string source = Path.Combine(Folder, "pictures/source");
        Random random = new(1);
        // Noise hardly compresses, so 64 by 64 random pixels take far more than 600 bytes and the
        // cut falls inside the picture's data.
        WholeFile.Write(source + "/cut.png", Png(64, 64).AsSpan(0, 600));
        WholeFile.Write(source + "/wide.png", Png(20000, 1));
        var errors = ContentPacker.Pack([source], Path.Combine(Folder, "pictures/out"));
        Assert.Collection(
            errors.Select(error => error.ToString()),
            cut => Assert.StartsWith("cut.png: The picture is damaged", cut),
            wide => Assert.StartsWith("wide.png: No texture has 20000 x 1 pixels", wide)
        );

        byte[] Png(int width, int height)
        {
            using SkiaSharp.SKBitmap noise = new(width, height);
            noise.Pixels = [.. Enumerable.Range(0, width * height).Select(_ => (SkiaSharp.SKColor)(uint)random.Next())];
            using SkiaSharp.SKData file = noise.Encode(SkiaSharp.SKEncodedImageFormat.Png, 100);
            return file.ToArray();
        }
    }

    [Fact]
    public void A_script_may_hold_64_bit_literals()
    {
        // A thousand lines with as many different strings must compile just as the short script
        // does.
        string longScript = string.Concat(Enumerable.Range(0, 1000).Select(i => $"f('{i}')\n"));
        string root = Path.Combine(Folder, "literals");
        Assert.Empty(PackInto(root, ("scripts/A.lua", "return 5LL"), ("scripts/B.lua", longScript)));
    }

    [Fact]
    public void Two_files_cannot_give_one_asset_and_sources_are_never_packed_over()
    {
        string root = Path.Combine(Folder, "clash");
        string source = Path.Combine(root, "source");
        // The extension is not part of an asset's name, so both files would become the TextAsset
        // a.
        Assert.Equal(
            "a.txt: a.csv gives the TextAsset \"a\" too.",
            Assert.Single(PackInto(root, ("a.csv", ""), ("a.txt", ""))).ToString()
        );
        // The target is refused when it is the source folder, lies inside it or contains it.
        Assert.All(
            [source, source + "/out", root],
            target =>
                Assert.Contains("apart from its sources", Assert.Single(ContentPacker.Pack([source], target)).Message)
        );
    }

    [Fact]
    public void Sources_survive_a_command_whose_two_folders_have_changed_places()
    {
        string root = Path.Combine(Folder, "swapped");
        Assert.Empty(PackInto(root, ("files/rules.txt", "mine")));
        // The former output serves as source and the former source as target. The target holds
        // files but no packed content, and that is what stops the packer from treating it as old
        // output.
        Assert.Contains(
            "no packaged content",
            Assert.Single(ContentPacker.Pack([root + "/out"], root + "/source")).Message
        );
        // Exactly this one file shows that nothing was deleted and nothing was added.
        Assert.Equal(
            ["rules.txt"],
            Directory.GetFiles(root + "/source", "*", SearchOption.AllDirectories).Select(Path.GetFileName)
        );
    }

    [Fact]
    public void A_folder_hides_the_files_below_it_and_keeps_the_settings_it_is_silent_on()
    {
        string below = Path.Combine(Folder, "below");
        string above = Path.Combine(Folder, "above");
        string both = Path.Combine(Folder, "both");
        const string Empty = """{ "objects": [] }""";
        // PackInto serves here to write the two source folders; the test looks only at the content
        // packed from both together.
        PackInto(below, ("pack.json", """{ "scenes": ["Boot"] }"""), ("Boot.scene.json", Empty), ("note.txt", "below"));
        PackInto(
            above,
            ("pack.json", """{ "leaveOut": ["server"] }"""),
            ("Arena.scene.json", Empty),
            ("note.txt", "above"),
            ("server/x.txt", "")
        );
        // Order matters: the later folder wins where both have a file, as with note.txt. Its
        // pack.json says nothing of scenes, so the list from below stays, and Arena comes after
        // Boot.
        Assert.Empty(ContentPacker.Pack([below + "/source", above + "/source"], both));
        using ContentStore store = new(both);
        Assert.Equal(["Boot", "Arena"], store.SceneNames);
        // A single text shows two things: the note from below is hidden, and server/x.txt is left
        // out by the setting.
        Assert.Equal(["above"], store.LoadAll("", typeof(TextAsset)).Select(text => ((TextAsset)text).Text));
    }

    [Fact]
    public void Scripts_become_one_archive_a_folder()
    {
        string root = Path.Combine(Folder, "scripts");
        string files = Path.Combine(root, "out/files");
        Assert.Empty(
            PackInto(
                root,
                ("scripts/Main.lua", "a()"),
                ("scripts/Logic/GameMain.lua", "b()"),
                ("scripts/Logic/Sub/x.lua", "c()"),
                ("files/Config/Application.ini", "[Engine]")
            )
        );
        string list = File.ReadAllText(Path.Combine(files, "files.txt"));
        // Scripts directly in the folder go to lua, and each subfolder gets its own archive, with
        // its path in lower case joined by underscores: Logic/Sub becomes lua_logic_sub. The list
        // ends in a line break, so the empty last piece is dropped before the path is cut off at
        // the bar.
        Assert.Equal(
            [
                "Config/Application.ini",
                "lua/x64/lua.stage3d",
                "lua/x64/lua_logic.stage3d",
                "lua/x64/lua_logic_sub.stage3d",
            ],
            list.Split('\n')[..^1].Select(line => line.Split('|')[0])
        );
        var archive = AssetArchive.LoadFromFile(Path.Combine(files, "lua/x64/lua_logic.stage3d"))!;
        // In the archive a script goes by its file name with .bytes added, and its bytes are the
        // source text.
        Assert.Equal("b()", Encoding.UTF8.GetString(archive.LoadAsset<TextAsset>("GameMain.lua.bytes")!.Bytes));
    }

    /// <summary>
    /// Each case is the inside of an Everything record with part of the message it must cause. Loot
    /// exists but is no Deed, so it is refused with the same choices, Repeat and Walk, as a deed
    /// without a class.
    /// </summary>
    [Theory]
    [InlineData(""" "Deeds": [{ "Time": 1 }] """, "A Deed names its \"class\": one of Repeat, Walk.")]
    [InlineData(""" "Deeds": [{ "class": "Loot" }] """, "\"Loot\" stands where one of Repeat, Walk belongs.")]
    [InlineData(""" "Prices": {} """, "Prices cannot be authored: its type Dictionary<String, Int32> is no")]
    [InlineData(""" "Hidden": 1 """, "Hidden cannot be authored: it is read-only.")]
    [InlineData(""" "Loot": { "item": "a" } """, "Is it \"Item\"?")]
    public void A_field_that_cannot_be_authored_says_why(string field, string reason)
    {
        string root = Path.Combine(Path.GetDirectoryName(Host.Options.Content)!, "wrong");
        var errors = PackInto(root, ("a.template.json", $$"""{ "Everything": { {{field}} } }"""));
        Assert.Contains(reason, Assert.Single(errors).Message);
    }

    /// <summary>
    /// A null message marks names that look odd but must be accepted. The bar and the line break
    /// are refused because they separate the fields and lines of files.txt, as the test of script
    /// archives reads it.
    /// </summary>
    [Theory]
    [InlineData("a.mp3", "There is no compiler for \".mp3\" files")]
    [InlineData("b.templte.json", "Is \".template.json\" meant?")]
    [InlineData("gone.png.json", "These are settings for \"gone.png\", which does not exist.")]
    [InlineData("files/a|b.txt", "Update lists cannot carry")]
    [InlineData("scripts/a\nb/c.lua", "Update lists cannot carry")]
    [InlineData("a.mp3.bytes", null)]
    [InlineData("texts.en.json", null)]
    public void A_source_whose_name_is_probably_a_mistake_is_refused(string path, string? message)
    {
        // The text is the same {} for each case, so only the name decides.
        var errors = PackInto(Path.Combine(Path.GetDirectoryName(Host.Options.Content)!, "named"), (path, "{}"));
        if (message is null)
            Assert.Empty(errors);
        else
            Assert.Contains(message, Assert.Single(errors).Message);
    }
}
