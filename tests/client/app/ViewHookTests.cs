using System.Reflection;
using Stage;
using VQ.Lua;
using VQ.UI;

namespace Client.Tests;

public sealed class ViewHookTests() : GameTest(("Plain.template.json", """{ "name": "Plain", "RectNode": {} }"""))
{
    private static readonly string[] Silent = ["OnCreated", "OnShow", "OnRefreshCreated"];
    private static readonly string[] WithTable =
    [
        "OnStarted",
        "OnOpened",
        "OnClosed",
        "OnActiveChanged",
        "OnCellCreated",
        "OnListViewDragEnd",
        "GetViewPrefab",
    ];

    /// <summary>Scripts address the hooks by name and by the order of the arguments.</summary>
    [Fact]
    public void Every_hook_reaches_the_function_of_its_name()
    {
        StartGame();
        Lua.DoString(
            """
            heard = {}
            View = setmetatable({}, { __index = function(t, name)
                return function(...) heard[#heard + 1] = name .. ' ' .. select('#', ...) .. (... == t and ' table' or '') end
            end })
            """
        );
        VQ_LuaBehaviour view = new SceneObject("View").AddComponent<VQ_LuaBehaviour>();
        view.Attach("View", Lua.GetTable("View")!);
        var hooks = typeof(VQ_ViewBase)
            .GetMethods(BindingFlags.Instance | BindingFlags.Public | BindingFlags.DeclaredOnly)
            .Where(hook => hook.IsVirtual && !Silent.Contains(hook.Name))
            .ToArray();
        Assert.Equal(40, hooks.Length);
        foreach (MethodInfo hook in hooks)
        {
            hook.Invoke(
                view,
                [
                    .. hook.GetParameters()
                        .Select(p => p.ParameterType.IsValueType ? Activator.CreateInstance(p.ParameterType) : null),
                ]
            );
            bool first = WithTable.Contains(hook.Name);
            Assert.Equal(
                $"{hook.Name} {hook.GetParameters().Length + (first ? 1 : 0)}{(first ? " table" : "")}",
                Lua.DoString<string>("return table.remove(heard) or 'nothing'")
            );
        }
    }

    [Fact]
    public void A_screen_hears_its_life_in_order_and_takes_its_timers_along()
    {
        StartGame();
        Lua.DoString(
            """
            Screen = {}
            for _, name in ipairs { 'OnOpened', 'OnStarted', 'Update', 'OnActiveChanged', 'OnClosed', 'OnDestroy' } do
                Screen[name] = function(self, flag) print('> ' .. name .. (flag == nil and '' or ' ' .. tostring(flag))) end
            end
            view = VQ.Manager.VQ_ViewManager.Open('Plain', Screen)
            view.scheduler:Timeout(function() print('> too late') end, 0.2)
            function Screen.LateUpdate() print('> added too late') end
            """
        );
        Frames(2);
        Lua.DoString("VQ.Manager.VQ_ViewManager.Close(view, true)");
        Frames(20);
        Assert.Equal(
            "StartUp, OnOpened, OnStarted, Update, OnClosed, OnActiveChanged false, OnDestroy",
            string.Join(", ", Heard.Distinct())
        );
    }
}
