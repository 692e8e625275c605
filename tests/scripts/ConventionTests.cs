using LuaRuntime;
using Stage;

namespace Scripts.Tests;

/// <summary>How every registered member behaves, shown on a few of them.</summary>
public sealed class ConventionTests : ApiTest
{
    public ConventionTests()
    {
        State["button"] = new SceneObject("button", typeof(RectNode), typeof(VQ.UI.VQ_UIButton)).GetComponent<VQ.UI.VQ_UIButton>();
        State["released"] = new SceneObject("gone", typeof(VQ.UI.VQ_UIButton)).GetComponent<VQ.UI.VQ_UIButton>();
        State.DoString("""
            proxy = VQ.Base.VQ_Scheduler.Proxy.New() config = VQ.IO.VQ_Config.New() t = {}
            downloads = VQ.Base.VQ_SingletonSceneObject_VQ_Manager_VQ_DownloadManager.GetInstance()
            """);
        StageObject.DestroyNow(((Component)State["released"]!).Owner);
    }

    [Theory]
    [InlineData("Stage.SceneObject.New('a').Name", "a")]
    [InlineData("VQ.UI.VQ_UIButton.ButtonPointerEvent.New() ~= nil", "true")]
    [InlineData("VQ.Base.VQ_Scheduler.RemoveTask(VQ.Base.VQ_Scheduler.Timeout(print))", "true")]                        // left out: defaults
    [InlineData("select('#', proxy:Remove(proxy:Interval(print, 0.5, 3)))", "2")]                                        // by reference: comes back after the result
    [InlineData("select('#', proxy:Remove(print))", "1")]
    [InlineData("VQ.Base.VQ_Base.LuaDecode('a')", "nil")]
    [InlineData("VQ.AB.VQ_ResourceManager_AB.C_ALLOC_SIZE", "256")]
    [InlineData("AppFrame.AppConst.DebugMode, AppFrame.AppConst.ArchiveMode", "1 0")]                                     // boolean constants are numbers
    [InlineData("AppFrame.Util.Random(1, 1)", "1")]
    [InlineData("VQ.Manager.VQ_DownloadStep.IntToEnum(1) == VQ.Manager.VQ_DownloadStep.IntToEnum(1.9)", "true")]
    [InlineData("VQ.Base.VQ_SingletonSceneObject_VQ_Manager_VQ_CacheManager.GetInstance() == VQ.Manager.VQ_CacheManager.GetInstance()", "true")]
    [InlineData("config.this['a'] == config:get_Item('a')", "true")]
    [InlineData("VQ_LuaDefine.GetREGION_ID(), VQ_LuaDefine.STAGE_ANDROID()", "4 true")]
    [InlineData("VQEngine.Engine.Event.System.VQ_EventMessage.New() ~= nil", "true")]
    [InlineData("Stage.SleepTimeout.NeverSleep, Stage.SleepTimeout.SystemSetting, Stage.Physics.AllLayers", "-1 -2 -1")]
    [InlineData("System.Action_int_string ~= nil, VQ.UI.VQ_ListViewBase.OnDragHandler ~= nil, Stage.Events.StageAction ~= nil", "true true true")]
    public void Gives(string values, string expected) =>
        Assert.Equal(expected, State.DoString<string>($"local all = {{ {values} }} for i = 1, math.max(#all, 1) do all[i] = tostring(all[i]) end return table.concat(all, ' ')"));

    [Theory]
    [InlineData("VQ.Base.VQ_Scheduler.Interval(print, 100)", "invalid arguments to method: VQ.Base.VQ_Scheduler.Interval")]
    [InlineData("VQ.UI.VQ_UIButton.ButtonPointerEvent.New(1)", "invalid arguments to ctor method: VQ.UI.VQ_UIButton.ButtonPointerEvent.New")]
    [InlineData("return released.ButtonScale", "attempt to index ButtonScale on a nil value")]
    [InlineData("released.ButtonScale = true", "attempt to index ButtonScale on a nil value")]
    [InlineData("VQ.Base.VQ_Scheduler.RemoveTask()", "no overload for method takes '0' arguments")]
    [InlineData("button:OnPointerClick()", "no overload for method takes '1' arguments")]                                // the object counts
    [InlineData("VQ.Base.VQ_Scheduler.RemoveTask({})", "bad argument #1 (number expected, got table)")]
    [InlineData("button.ButtonScale = 'yes'", "bad argument #2 (boolean expected, got string)")]
    [InlineData("button.ButtonScaleComponent = nil", "'ButtonScaleComponent' of VQ.UI.VQ_UIButton is read-only")]
    [InlineData("VQ.UI.VQ_ListViewBase.OnDragHandler(5)", "bad argument #1 (function expected, got number)")]
    [InlineData("VQ.UI.VQ_ListViewBase.OnDragHandler()", "bad argument #1 (function expected, got no value)")]
    [InlineData("VQ.UI.VQ_ListViewBase.OnDragHandler(print, 5)", "bad argument #2 (table expected, got number)")]
    [InlineData("downloads.OnUpdateStart = print", "The event 'VQ.Manager.VQ_DownloadManager.OnUpdateStart' can only appear on the left hand side of += or -= when used outside of the type 'VQ.Manager.VQ_DownloadManager'")]
    [InlineData("TarnFramework.UI.UIVellum.SetState()", "invalid arguments to method: TarnFramework.UI.UIVellum.SetState")]
    public void Refuses(string call, string message) => Assert.EndsWith(message, State.DoString<string>($"return select(2, pcall(function() {call} end))"));

    [Fact]
    public void A_callback_gets_its_table_first()
    {
        var list = new SceneObject("list", typeof(RectNode), typeof(VQ.UI.VQ_UIListView)).GetComponent<VQ.UI.VQ_UIListView>()!;
        State["list"] = list;
        State.DoString("list.onDrag = VQ.UI.VQ_ListViewBase.OnDragHandler(function(self, view, x, y) self.text = tostring(view == list) .. x .. y end, t)");
        list.onDrag!(list, 1, 2);
        Assert.Equal("true12", State["t.text"]);
    }
}
