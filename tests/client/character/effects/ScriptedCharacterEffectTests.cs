/*
 * Runs the JSON and Lua samples of the documentation page in the started game, so a sample that
 * stops working fails here. The constructor packs the JSON sample with its models and material.
 * The theory hands the script its globals, runs it, destroys the hero and compares Lua's reference
 * count with the one taken before.
 */
using System.Text.RegularExpressions;
using Stage;
using Stage.Content;

namespace Client.Tests;

/// <summary>The examples of docs/content/character-effects.md, in the real program.</summary>
public sealed class ScriptedCharacterEffectTests()
    : GameTest([
        .. Directory
            .EnumerateFiles(Repository.File("tests/stage/animation/people"))
            .Select(file => ("people/" + Path.GetFileName(file), File.ReadAllText(file))),
        ("people/Cloth.asset.json", """{ "class": "SceneMaterial", "Shader": "Stage/Lit", "_Character": 1 }"""),
        ("Example.template.json", Example("json")),
    ])
{
    /// <summary>
    /// Takes the first fenced block of the language; (?s) lets it span lines. Without a match the
    /// result is an empty string.
    /// </summary>
    private static string Example(string language) =>
        Regex
            .Match(File.ReadAllText(Repository.File("docs/content/character-effects.md")), $"(?s)```{language}(.*?)```")
            .Groups[1]
            .Value;

    private int CollectedReferences()
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
        Frames(2);
        return Lua.ReferenceCount;
    }

    [Theory]
    [InlineData(110, "flashed gone")]
    [InlineData(10, "")]
    public void The_example_runs_and_a_destroyed_character_holds_no_script_function(int frames, string expected)
    {
        // After 110 frames both sample callbacks have been heard; after 10 the hero dies in
        // mid-effect and nothing may be heard.
        StartGame();
        Log.Clear();
        SceneObject hero = StageObject.Instantiate(PackagedResources.Load<SceneObject>("Example")!);
        Lua["hero"] = hero;
        Lua["foe"] = new SceneObject("Foe");
        Lua["lightning"] = PackagedResources.Load<SceneMaterial>("Mat_LinkLightning");
        // Uses these types once beforehand, so that what Lua keeps for them is already in the
        // first count.
        Lua.DoString("local loaded = { Color.Red, Vector4.New(0, 0, 0, 0), hero.Node }");
        int references = CollectedReferences();

        Lua.DoString(Example("lua"));
        Frames(frames);
        StageObject.DestroyNow(hero);

        Assert.Equal(references, CollectedReferences());
        Assert.Equal(expected, string.Join(' ', Heard));
        Assert.DoesNotContain(Log, line => line.Kind is LogKind.Error or LogKind.Exception);
    }
}
