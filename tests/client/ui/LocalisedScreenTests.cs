/*
 * Runs templates in the started game and checks their texts, fonts, grey state and stars. The base
 * class receives a script with a small i18n table and a template named Bag. That script prints
 * each text it is asked for, and the tests read those lines from Heard to tell a cached text from
 * a new request. A language change has two steps: the words are replaced in Lua, then the font
 * command is handled, which makes the texts refresh.
 */
using Stage;
using Stage.UI;
using VQ.Manager;
using VQ.UI;
using VQEngine.Engine.Event.Command;
using VQEngine.Engine.Event.System;

namespace Client.Tests;

/// <summary>Templates in the running game, with the scripts' own texts.</summary>
public sealed class LocalisedScreenTests()
    : GameTest(
        (
            "scripts/Logic/GameMain.lua",
            """
            local words = { Greeting = 'Hello', Count = '%s potions' }
            local names = { 'Greeting', 'Count' }
            i18n = {
                GetLanguageLocalization = function(tableName, id) print('> ' .. tableName .. ' ' .. id) local text = words[names[id]] if text == nil then return '' end return text end,
                Format = function(format, ...) return string.format(format, ...) end,
                RemoveListener = function() end,
            }
            function Speak(greeting, count) words.Greeting, words.Count = greeting, count or words.Count end
            GameMain = { StartUp = function() print('> StartUp') end }
            """
        ),
        (
            "UI/Bag.template.json",
            """
            { "RectNode": {}, "Canvas": {}, "children": [
                { "name": "Page", "active": false, "RectNode": {}, "children": [
                    { "name": "Owner", "RectNode": {}, "VQ_UIText": { "TextValue": "?", "mDefaultState": 0, "mStateDatas": [{ "localizedTableName": "StringUi", "localizedID": 1 }] } },
                    { "name": "Amount", "RectNode": {}, "VQ_UIText": { "TextValue": "?", "mDefaultState": 0, "mStateDatas": [{ "localizedTableName": "StringUi", "localizedID": 1 }] } },
                    { "name": "Heading", "RectNode": {}, "VQ_UIText": { "TextValue": "?", "mDefaultState": 0, "mStateDatas": [{ "localizedTableName": "StringUi", "localizedID": 1 }] } }
                ] },
                { "name": "Title", "RectNode": {}, "VQ_UIText": { "mDefaultState": 0, "mStateDatas": [{ "localizedTableName": "StringUi", "localizedID": 1 }] } },
                { "name": "Use", "RectNode": {}, "Image": {}, "VQ_UIButton": {}, "children": [
                    { "name": "Icon", "RectNode": {}, "VQ_UIImage": { "canGray": false } },
                    { "name": "Label", "RectNode": {}, "VQ_UIText": {} }
                ] },
                { "name": "Rating", "RectNode": {}, "VQ_UIStar": {}, "children": [{ "name": "StarGrid", "RectNode": {} }] }
            ] }
            """
        )
    )
{
    // The game must be started before the asset is loaded. The copy has an inactive Page, so the
    // texts below it have not been shown yet.
    private SceneObject Open()
    {
        StartGame();
        return StageObject.Instantiate(VQ_ResourceManager.LoadAsset<SceneObject>("UI/Bag")!);
    }

    [Fact]
    public void Texts_come_from_the_scripts_once_and_follow_the_language()
    {
        SceneObject bag = Open();
        VQ_UIText title = bag.Node.Find("Title")!.GetComponent<VQ_UIText>()!;
        VQ_UIText label = bag.Node.Find("Use/Label")!.GetComponent<VQ_UIText>()!;
        // Id 2 leads to "%s potions", and the 3 fills the placeholder.
        label.FormatLua("StringUi", 2, 3);
        title.SetState(0, true);
        Assert.Equal(("Hello", "3 potions"), (title.text, label.text));
        // The title has used id 1 when it was shown and again in SetState, yet the script was
        // asked only once.
        Assert.Single(Heard, "StringUi 1");

        TypewriterEffect typewriter = title.Owner.AddComponent<TypewriterEffect>();
        typewriter.charsPerSecond = 1000;
        typewriter.StartShow();
        Frames(3);
        // The typewriter has already worked on the title, and the new language must still replace
        // what it wrote.
        Speak("Guten Tag");
        Assert.Equal(("Guten Tag", "3 potions"), (title.text, label.text));

        label.FormatLua("StringUi", 9);
        label.FormatLua("StringUi", 9);
        // Id 9 has no entry, so the script returns an empty text. Each of the two calls has to log
        // this, even though the id is the same.
        Assert.Equal(2, Log.Count(line => line.Text.Contains("StringUi[9] is not exist")));
        Assert.Equal("", label.text);
    }

    private void Speak(string greeting)
    {
        // The words have to change before the switch, because the texts are fetched again while it
        // is handled.
        using (var speak = Lua.GetFunction("Speak")!)
            speak.Call(greeting);
        SwitchLanguage();
    }

    private static void SwitchLanguage()
    {
        // The command reads its data from the message as JSON, so a default font change is written
        // into that form first.
        VQ_EventMessage message = new("", JsonFields.Write(new VQ_Command_Text_i18n.FontChangeInfo()));
        new VQ_Command_Text_i18n().OnHandle(message);
    }

    // These are Lua literals pasted into the script. Neither is nil, so the script's own check
    // lets them through and the client receives a value that is no string.
    [Theory]
    [InlineData("false")]
    [InlineData("{}")]
    public void A_translation_that_is_no_text_leaves_one_text_empty_and_not_the_others(string greeting)
    {
        SceneObject bag = Open();
        VQ_UIText title = bag.Node.Find("Title")!.GetComponent<VQ_UIText>()!;
        VQ_UIText label = bag.Node.Find("Use/Label")!.GetComponent<VQ_UIText>()!;
        label.FormatLua("StringUi", 2, 3);
        Lua.DoString($"Speak({greeting}, '%s bottles')");
        SwitchLanguage();
        // The formatted label must get its new words although the title's translation failed.
        Assert.Equal(("", "3 bottles"), (title.text, label.text));
        Assert.Contains(Log, line => line.Kind == LogKind.Error && line.Text.StartsWith("StringUi[1]: "));
    }

    [Fact]
    public void What_scripts_write_on_a_hidden_page_outlives_its_showing_and_a_new_language()
    {
        SceneNode page = Open().Node.Find("Page")!;
        VQ_UIText[] texts = page.GetComponentsInChildren<VQ_UIText>(true);
        // All three texts have id 1 as their default state, which would write "Hello" when the
        // page is shown. The first two are written beforehand and must keep their content, while
        // the third shows what the default does.
        texts[0].text = "Mira";
        texts[1].FormatLua("StringUi", 2, 3);
        page.Owner.SetActive(true);
        Assert.Equal(["Mira", "3 potions", "Hello"], texts.Select(text => text.text));
        Speak("Guten Tag");
        // Plain text stays as written, formatted text is built anew from its id and argument, and
        // the untouched heading follows the language.
        Assert.Equal(["Mira", "3 potions", "Guten Tag"], texts.Select(text => text.text));
    }

    [Fact]
    public void Texts_that_nobody_wanted_for_a_minute_are_asked_for_again()
    {
        StartGame();
        VQ_i18nCacheManager cache = VQ_i18nCacheManager.GetInstance();
        cache.Get("StringUi", 2, false);
        // At 0.02 seconds a frame, the step that Wait in ControlTest uses, 1500 frames are 30
        // seconds. Id 1 is wanted again within each minute and stays cached, whereas id 2 rests
        // for 150 seconds and is asked for anew.
        for (int i = 0; i < 5; i++)
        {
            cache.Get("StringUi", 1, false);
            Frames(1500);
        }
        cache.Get("StringUi", 2, false);
        // The first line heard is the script's StartUp, so it is left out.
        Assert.Equal(["StringUi 2", "StringUi 1", "StringUi 2"], Heard[1..]);
    }

    [Theory]
    [InlineData("Body", true)]
    [InlineData("KoHo_Bold", true)] // one of those that old templates were made with
    [InlineData("Numbers", false)]
    public void A_new_text_takes_the_languages_font(string authored, bool replaced)
    {
        VQ_UIText.SetPrefabFont("Body", "Heading");
        VQ_UIText.SetDefaultFont("fonts/BootSans", "fonts/Missing");
        SceneObject label = new("label", typeof(RectNode));
        // The object stays inactive until its font is set, so that activation sees the authored
        // font as it would in a template.
        label.SetActive(false);
        VQ_UIText text = label.AddComponent<VQ_UIText>();
        Font own = text.Font = new Font(authored);
        label.SetActive(true);
        // Fonts known as template fonts give way to the default font. Any other, such as
        // "Numbers", is a deliberate choice and stays the same object.
        Assert.Same(replaced ? VQ_ResourceManager.LoadAsset<Font>("fonts/BootSans") : own, text.Font);
    }

    [Fact]
    public void A_button_out_of_use_is_grey_but_for_what_keeps_its_colours()
    {
        SceneObject bag = Open();
        VQ_UIButton use = bag.Node.Find("Use")!.GetComponent<VQ_UIButton>()!;
        // The expected order is the button's own image, then Icon, then Label. Icon keeps
        // "UI/Default" because the template sets its canGray to false.
        string[] Shaders() =>
            [.. use.GetComponentsInChildren<Graphic>().Select(graphic => graphic.Material!.Shader.Name)];
        use.SetValid(false);
        Assert.Equal(["Unlit/CullingShader", "UI/Default", "Unlit/CullingShader"], Shaders());
        use.SetValid(true);
        Assert.Equal(["UI/Default"], Shaders().Distinct());
    }

    [Fact]
    public void Stars_show_halves()
    {
        SceneObject bag = Open();
        VQ_UIStar rating = bag.Node.Find("Rating")!.GetComponent<VQ_UIStar>()!;
        // Writes one sign for each star: full, half or empty. Doomed cells are skipped because no
        // frame passes between the two Init calls, so removed cells can still be among the
        // children.
        string Shown() =>
            string.Concat(
                rating
                    .Node.Find("StarGrid")!
                    .Children.Where(cell => !cell.Owner.IsDoomed)
                    .Select(cell =>
                        cell.Find("Star")!.Owner.ActiveSelf ? '*'
                        : cell.Find("HalfStar")!.Owner.ActiveSelf ? '-'
                        : '.'
                    )
            );
        rating.Init(5);
        // Nine halves on five stars leave a state behind that the following Init with three stars
        // must not carry over.
        rating.SetVlu(9);
        rating.Init(3);
        // A value counts halves: 3 is one full star, one half and one empty. Three stars hold 6,
        // so 7 shows the same as 6.
        foreach (var (value, shown) in new[] { (3, "*-."), (6, "***"), (7, "***"), (0, "...") })
        {
            rating.SetVlu(value);
            Assert.Equal(shown, Shown());
        }
    }
}
