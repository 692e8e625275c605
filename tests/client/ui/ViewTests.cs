using AppFrame;
using LuaRuntime;
using Stage;
using Stage.UI;
using VQ.Lua;
using VQ.Manager;
using VQ.UI;

namespace Client.Tests;

/// <summary>
/// Lua views: "Bag" is cached when it closes, "Shop" is destroyed, and "Hall" takes a second to close.
/// </summary>
public sealed class ViewTests()
    : GameTest(
        (
            "Bag.template.json",
            """
            { "name": "Bag", "layer": "UI", "RectNode": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] }, "VQ_UILayerSetting": { "DelMode": "Cache", "ClickMaskCloseView": true },
              "children": [ { "name": "SafeArea", "RectNode": {} }, { "name": "SafeBG", "RectNode": {} } ] }
            """
        ),
        ("Shop.template.json", """{ "name": "Shop", "layer": "UI", "RectNode": {} }"""),
        (
            "UILoadingView.template.json",
            """{ "layer": "UI", "RectNode": {}, "VQ_UILayerSetting": { "DelMode": "Cache" } }"""
        ),
        (
            "Hall.template.json",
            """
            { "name": "Hall", "layer": "UI", "RectNode": {}, "AutoUIAnim": { "totalCloseAnimTime": 1, "openAnimList": ["#:GliderScale"], "closeAnimList": ["#Closing"] },
              "GliderScale": { "animType": "Public", "toScale": [1, 1, 1], "duration": 0.1, "delay": 0 },
              "children": [ { "name": "Closing", "RectNode": {}, "GliderAlpha": { "Enabled": false, "animType": "Open", "startAlpha": 1, "delay": 0 } } ] }
            """
        ),
        (
            "scripts/Logic/GameMain.lua",
            """
            GameMain = { StartUp = function() print('> StartUp') end }
            GameSDK = { OnScreenChangedWithNative = function() return false end }

            function NewView(name)
                local view = { GetViewPrefabName = function() return name end }
                for _, hook in ipairs { 'OnCreated', 'OnStarted', 'OnOpened', 'OnClosed', 'OnActiveChanged', 'OnDestroy', 'OnButtonClick', 'OnValueChange' } do
                    view[hook] = function(self, ...)
                        local line = hook
                        for i = 1, select('#', ...) do
                            local argument = select(i, ...)
                            if type(argument) ~= 'userdata' then line = line .. ' ' .. tostring(argument) end
                        end
                        print('> ' .. line)
                    end
                end
                return view
            end

            function OpenView(name) return VQ.Manager.VQ_ViewManager.Open(name, NewView(name)) end
            """
        )
    )
{
    private VQ_LuaBehaviour Open(string name) => (VQ_LuaBehaviour)Lua.GetFunction("OpenView")!.CallAll(name)![0]!;

    private string[] HeardOf(Action what)
    {
        int before = Heard.Length;
        what();
        return Heard[before..];
    }

    [Fact]
    public void A_parked_view_comes_back_without_opening_anew()
    {
        StartGame();
        VQ_LuaBehaviour? bag = null;
        Assert.Equal(
            ["OnOpened", "OnStarted", "OnClosed", "OnActiveChanged false", "OnClosed", "OnActiveChanged true"],
            HeardOf(() =>
            {
                bag = Open("Bag");
                Frames(1);
                VQ_ViewManager.Close(bag);
                VQ_ViewManager.Close(bag); // as by a second tap on its button
                Assert.True(VQ_ViewManager.IsInCache("Bag"));
                Assert.Same(bag, Open("Bag"));
                Frames(1);
            })
        );
        Assert.False(VQ_ViewManager.IsInCache("Bag"));
        Assert.True(bag!.Owner.ActiveInHierarchy);
        Assert.Equal("Normal", bag.Node.Parent!.Name);
    }

    [Fact]
    public void A_view_lands_in_the_layer_that_its_script_asks_for_behind_it_the_mask_that_closes_it()
    {
        StartGame();
        Lua.DoString(
            """
            local view = NewView('Bag')
            view.GetIForward = function() return true end
            view.GetIsAddMask = function() return true end
            view.ClickMaskCloseView = function() print('> mask') end
            bag = VQ.Manager.VQ_ViewManager.Open('Bag', view)
            """
        );
        VQ_LuaBehaviour bag = (VQ_LuaBehaviour)Lua["bag"]!;
        Assert.Equal("Forward", bag.Node.Parent!.Name);
        Frames(1);
        Stage.UIEvents.InputModule pointers = Stage.UIEvents.EventSystem.Current!.CurrentInputModule!;
        Assert.Equal(
            ["mask"],
            HeardOf(() =>
            {
                for (int i = 0; i < 2; i++)
                {
                    pointers.Press(0, new(5, 5));
                    pointers.Release(0, new(5, 5));
                }
            })
        );
        Assert.Equal(VQ_UILayerSetting.MaskColor, bag.Node.Find("SafeBG/Mask")!.GetComponent<Image>()!.Color);
        VQ_ViewManager.Close(bag);
        Open("Bag");
        Frames(1);
        bag.GetTable()!["ClickMaskCloseView"] = Lua.DoString<LuaFunction>(
            "return function() print('> mask') OpenView('Bag') end"
        );
        Assert.Equal(
            2,
            HeardOf(() =>
                {
                    for (int i = 0; i < 2; i++)
                    {
                        pointers.Press(0, new(5, 5));
                        pointers.Release(0, new(5, 5));
                    }
                })
                .Count(heard => heard == "mask")
        );
    }

    [Fact]
    public void A_view_that_closes_itself_while_it_opens_is_gone()
    {
        StartGame();
        Lua.DoString(
            """
            local view = NewView('Shop')
            view.OnOpened = function()
                local manager = VQ.Manager.VQ_ViewManager
                manager.Close(manager.root.Node:Find('Normal/Shop'):GetComponent('VQ_LuaBehaviour'))
            end
            VQ.Manager.VQ_ViewManager.Open('Shop', view)
            """
        );
        Frames(1);
        Assert.Empty(VQ_ViewManager.root!.Node.Find("Normal")!.Children);
    }

    [Theory]
    [InlineData("Shop")]
    [InlineData("Hall")]
    public void A_view_that_its_close_hook_opens_again_stays(string name)
    {
        StartGame();
        VQ_LuaBehaviour view = Open(name);
        view.GetTable()!["OnClosed"] = Lua.DoString<LuaFunction>($"return function() OpenView('{name}') end");
        VQ_ViewManager.Close(view);
        Frames(60);
        Assert.True(view != null && view.Owner.ActiveInHierarchy);
    }

    [Fact]
    public void A_view_goes_when_its_closing_animation_is_over_unless_it_was_opened_again()
    {
        StartGame();
        VQ_LuaBehaviour hall = Open("Hall");
        VQ_ViewManager.Close(hall);
        Frames(25);
        Assert.Same(hall, Open("Hall"));
        float alpha = hall.GetComponentInChildren<CanvasGroup>()!.Alpha;
        Frames(50);
        Assert.True(hall != null);
        Assert.Equal(alpha, hall.GetComponentInChildren<CanvasGroup>()!.Alpha); // the fading has stopped
        VQ_ViewManager.Close(hall);
        Tweening.Tweens.KillAll(); // as scripts do before a change of scenes
        Frames(25);
        Assert.True(hall != null);
        Frames(30);
        Assert.True(hall == null);
    }

    [Fact]
    public void The_loading_view_outlasts_the_scene_and_the_others_open_anew_in_the_next()
    {
        StartGame();
        VQ_LuaBehaviour loading = Open("UILoadingView");
        for (int change = 0; change < 3; change++)
        {
            VQ_LuaBehaviour bag = Open("Bag");
            VQ_ViewManager.Close(bag);
            Assert.Same(loading, Open("UILoadingView"));
            StageObject.DestroyNow(VQ_ViewManager.root);
            Assert.Same(VQ_ViewManager.rootDontDel!.Node, loading.Node.Parent);
            Assert.True(loading.Owner.ActiveInHierarchy);
            Assert.Equal(["OnOpened"], HeardOf(() => Open("Bag")));
            Assert.False(VQ_ViewManager.IsInCache("Bag"));
            VQ_ViewManager.Close(loading);
            Assert.False(VQ_ViewManager.rootDontDel.ActiveSelf);
        }
    }

    [Fact]
    public void Views_change_places_and_all_go_without_being_told()
    {
        StartGame();
        VQ_LuaBehaviour bag = Open("Bag");
        VQ_LuaBehaviour shop = Open("Shop");
        Open("Hall");
        Assert.Null(Lua.GetFunction("OpenView")!.CallAll("Nothing")![0]);
        Assert.Contains((LogKind.Error, "UI加载资源错误：Nothing"), Log);
        SceneNode layer = bag.Node.Parent!;
        VQ_ViewManager.BringToDown(shop);
        Open("Bag");
        Assert.Equal(["Shop", "Hall", "Bag"], layer.Children.Select(view => view.Name));

        VQ_ViewManager.Close(bag);
        Assert.DoesNotContain(
            "OnClosed",
            HeardOf(() =>
            {
                VQ_ViewManager.CloseAll();
                Frames(1);
            })
        );
        Assert.True(layer.ChildCount == 0 && bag == null && !VQ_ViewManager.IsInCache("Bag"));
    }

    [Fact]
    public void The_tasks_of_a_view_end_when_it_closes()
    {
        StartGame();
        VQ_LuaBehaviour bag = Open("Bag");
        List<string> ran = [];
        bag.scheduler.Timeout(() => ran.Add("before"), 0.1f);
        VQ_ViewManager.Close(bag);
        Open("Bag").scheduler.Timeout(() => ran.Add("after"), 0.1f);
        Frames(10);
        Assert.Equal(["after"], ran);
    }

    [Theory]
    [InlineData(2400, 1080, 2400, 1080, 0)]
    [InlineData(1024, 768, 1920, 1440, 1)]
    [InlineData(2436, 1125, 2339, 1080, 0)]
    [InlineData(1920, 1080, 1920, 1080, 0)]
    public void The_design_stays_whole_on_every_screen(
        int width,
        int height,
        float designWidth,
        float designHeight,
        float match
    )
    {
        Host.Graphics.Resize(width, height);
        VQ_ViewManager.Init();
        Assert.Equal(
            (designWidth, designHeight, match),
            (
                VQ_ViewManager.TagCanvasScalerX,
                VQ_ViewManager.TagCanvasScalerY,
                VQ_ViewManager.TagCanvasScaler!.MatchWidthOrHeight
            )
        );
        Frames(1);
        Assert.Equal((designWidth, designHeight), (VQ_ViewManager.ScreenWidth, VQ_ViewManager.ScreenHeight));
    }

    [Fact]
    public void Open_views_fit_a_resized_window_in_its_first_frame()
    {
        StartGame();
        Lua.DoString(
            """
            local view = NewView('Bag')
            view.GetIForward = function() return true end
            bag = VQ.Manager.VQ_ViewManager.Open('Bag', view)
            """
        );
        RectNode background = (RectNode)((VQ_LuaBehaviour)Lua["bag"]!).Node.Find("SafeBG")!;
        Frames(1);
        Host.Graphics.Resize(1024, 768);
        Frames(1);
        Assert.Equal((1920, 1440), (VQ_ViewManager.ScreenWidth, VQ_ViewManager.ScreenHeight));
        Assert.Equal(new Vector2(1920, 0), background.SizeDelta);
    }

    [Theory]
    [InlineData(true, 0.0385f, 0.9615f)]
    [InlineData(false, 0.05f, 0.95f)] // the display's own cut-out, on both sides
    public void Scripts_may_set_the_safe_area(bool byScript, float from, float to)
    {
        StartGame();
        Host.Graphics.Resize(2340, 1080);
        Host.Device.CutoutLeft = 117;
        Lua.DoString(
            $$"""
            GameSDK.OnScreenChangedWithNative = function()
                if {{(
                byScript ? "true" : "false"
            )}} then VQ.Manager.VQ_NativeManager.GetInstance():UpdateLastRunSafeScreen(0.0385, 0, 0.9615, 1) end
                return {{(byScript ? "true" : "false")}}
            end
            """
        );
        SceneNode bag = Open("Bag").Node;
        RectNode area = (RectNode)bag.Find("SafeArea")!;
        RectNode background = (RectNode)bag.Find("SafeBG")!;
        Assert.Equal(from, area.AnchorMin.X, 0.0001f);
        Assert.Equal(to, area.AnchorMax.X, 0.0001f);
        Assert.Equal(1317f, background.SizeDelta.Y);
        if (!byScript)
            return;
        VQ_NativeManager native = VQ_NativeManager.GetInstance();
        Assert.Equal(81, native.GetOffsetSafeScreen());
        native.SetIsLandscapeRight(false);
        Assert.Equal(-82, native.GetOffsetSafeScreen());
    }
}
