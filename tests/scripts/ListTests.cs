/*
 * Builds a scroll view with a looping list, fills it from Lua with three tables, and checks what
 * the list reports after a change. The constructor runs before each case and leaves the list and
 * the tables a, b and c as Lua globals. Callbacks append to the global table heard, which each
 * case joins into one text, or first replaces with answers of its own.
 */
using Stage;
using Stage.UI;
using VQ.UI;

namespace Scripts.Tests;

/// <summary>Lists as scripts fill them: with tables of their own, which come back as the very same.</summary>
public sealed class ListTests : ApiTest
{
    public ListTests()
    {
        SceneObject list = Box("list", null);
        SceneObject viewport = Box("viewport", list);
        SceneObject content = Box("content", viewport);
        ScrollView view = list.AddComponent<ScrollView>();
        (view.Content, view.Horizontal) = ((RectNode)content.Node, false);
        VQ_UIListViewLoop items = list.AddComponent<VQ_UIListViewLoop>();
        (items.mGridContent, items.mCellPrefab) = (content, SceneObject.Detached("cell", true));
        items.mCellPrefab.AddComponent<VQ_UIListViewCell>();
        State["list"] = items;
        // The table view is passed along with its method and arrives as self. The two callbacks
        // take their arguments in different orders: data before index in OnInit, index before data
        // in the click handler.
        State.DoString(
            """
            heard = {}
            local Base, List = VQ.UI.VQ_ListViewBase, VQ.UI.VQ_UIListView
            local view = { OnInit = function(self, list, cell, data, index) heard[#heard + 1] = index .. data.name end }
            list.onInit = Base.OnInit(view.OnInit, view)
            list.onClick = List.OnTouchEvent(function(list, cell, target, index, data) heard[#heard + 1] = 'click ' .. data.name end)
            a, b, c = { name = 'a' }, { name = 'b' }, { name = 'c' }
            for _, item in ipairs({ a, b, c }) do list:AddData(item, 3) end
            """
        );
        // The cells must be set up before a case starts, as each expectation that keeps heard
        // begins with "0a 1b 2c".
        Frames(2);

        static SceneObject Box(string name, SceneObject? parent)
        {
            SceneObject box = new(name, typeof(RectNode));
            if (parent != null)
                box.Node.SetParent(parent.Node, false);
            ((RectNode)box.Node).SizeDelta = new(300, 500);
            return box;
        }
    }

    /// <summary>
    /// Data is found by identity: a new table with the name 'a' gives -1, though a itself is at 0.
    /// RemoveData takes either the table or an index, and later items move up, so c goes from 2 to
    /// 1 once b is gone. Booleans need tostring, because table.concat takes only texts and numbers.
    /// </summary>
    [Theory]
    [InlineData("", "0a 1b 2c")]
    [InlineData("list:InsertData({ name = 'x' }, 1)", "0a 1b 2c 1x")]
    [InlineData("list:GetCell(b):OnPointerClick(nil)", "0a 1b 2c click b")]
    [InlineData(
        "heard = { tostring(list:GetData(1) == b), list:GetIndex(c), list:GetIndex({ name = 'a' }), list:GetIndex(list:GetCell(0)) }",
        "true 2 -1 0"
    )]
    [InlineData("list:RemoveData(b) heard = { list.cellCount, list:GetIndex(c), list:GetIndex(b) }", "2 1 -1")]
    [InlineData("list:RemoveData(0) heard = { list:GetData(0).name }", "b")]
    [InlineData("heard = {} list:UpdateAllDatas({ { name = 'n' }, b })", "0n 1b")]
    public void A_script_can(string change, string expected) =>
        Assert.Equal(expected, State.DoString<string>($"{change} return table.concat(heard, ' ')"));
}
