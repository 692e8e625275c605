using System.Reflection;
using Stage;
using Tests;
using VQ.Lua;
using VQ.UI;

namespace Client.Tests;

public sealed class ViewHookTests : GameTest
{
    private static readonly string[] Silent = ["OnCreated", "OnShow", "OnRefreshCreated"];
    private static readonly string[] WithTable = ["OnStarted", "OnOpened", "OnClosed", "OnActiveChanged", "OnCellCreated", "OnListViewDragEnd", "GetViewPrefab"];

    /// <summary>Scripts address the hooks by name and by the order of the arguments.</summary>
    [Fact]
    public void Every_hook_reaches_the_function_of_its_name()
    {
        StartGame();
        Lua.DoString("""
            heard = {}
            View = setmetatable({}, { __index = function(t, name)
                return function(...) heard[#heard + 1] = name .. ' ' .. select('#', ...) .. (... == t and ' table' or '') end
            end })
            """);
        VQ_LuaBehaviour view = new SceneObject("View").AddComponent<VQ_LuaBehaviour>();
        view.Attach("View", Lua.GetTable("View")!);
        var hooks = typeof(VQ_ViewBase).GetMethods(BindingFlags.Instance | BindingFlags.Public | BindingFlags.DeclaredOnly).Where(hook => hook.IsVirtual && !Silent.Contains(hook.Name)).ToArray();
        Assert.Equal(40, hooks.Length);
        foreach (MethodInfo hook in hooks)
        {
            hook.Invoke(view, [.. hook.GetParameters().Select(p => p.ParameterType.IsValueType ? Activator.CreateInstance(p.ParameterType) : null)]);
            bool first = WithTable.Contains(hook.Name);
            Assert.Equal($"{hook.Name} {hook.GetParameters().Length + (first ? 1 : 0)}{(first ? " table" : "")}", Lua.DoString<string>("return table.remove(heard) or 'nothing'"));
        }
    }
}
