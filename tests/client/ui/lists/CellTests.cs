using Stage;
using Stage.UI;
using VQ.UI;

namespace Client.Tests;

public sealed class CellTests : ListTest
{
    private VQ_UIListView list = null!;
    private VQ_UIListViewCell cell = null!;

    /// <summary>A list with one item. Authored fields are set by their name, as content does.</summary>
    private void Open(params (string Field, object Value)[] fields)
    {
        list = List<VQ_UIListView>(300, 100, new(100, 100));
        SceneObject template = list.mCellPrefab!;
        foreach (string look in new[] { "m_NormalState", "m_SelectedState" })
            Author(look, Part<RectNode>(look).Owner);
        Part<VQ_UIButton>("button");
        Part<Toggle>("toggle");
        foreach (var (field, value) in fields)
            Author(field, value);
        Listen(list);
        list.onClick = (_, _, target, _, _) => Heard.Add($"click {target!.Name}");
        list.onClickEnd = null;
        list.onDoubleClick = (_, _, _, _, _) => Heard.Add("double click");
        list.AddData("A");
        Frames(2);
        cell = list.GetCell(0)!;
        cell.Owner.Name = "cell";
        Told();

        void Author(string field, object value) =>
            Stage
                .Content.AuthoredType.Of(typeof(VQ_UIListViewCell))
                .Find(field)!
                .Set(template.GetComponent<VQ_UIListViewCell>()!, value);
        T Part<T>(string name)
            where T : Component
        {
            SceneObject part = SceneObject.Detached(name, true);
            part.Node.SetParent(template.Node, false);
            return part.GetComponent<T>() is var there && there != null ? there : part.AddComponent<T>();
        }
    }

    private bool Shows(string part) => cell.Node.Find(part)!.Owner.ActiveSelf;

    [Fact]
    public void A_cell_shows_its_state_and_reports_what_is_touched_in_it()
    {
        Open();
        Assert.Equal((true, false), (Shows("m_NormalState"), Shows("m_SelectedState")));
        cell.Node.Find("button")!.GetComponent<VQ_UIButton>()!.OnPointerClick(Pointer());
        Frames(1);
        Assert.Equal((false, true), (Shows("m_NormalState"), Shows("m_SelectedState")));
        Assert.Equal(["click button", "selected A", "selection"], Told());

        cell.isUseBtn = false;
        cell.Node.Find("toggle")!.GetComponent<Toggle>()!.IsOn = true;
        Assert.Empty(Told());
        cell.isUseBtn = true;
        cell.Node.Find("toggle")!.GetComponent<Toggle>()!.IsOn = false;
        Assert.Equal(["click toggle"], Told());
    }

    [Fact]
    public void During_a_callback_buttons_click_the_cell_and_toggles_do_not()
    {
        Open();
        list.onInit = (_, _, _, _) =>
        {
            cell.Node.Find("toggle")!.GetComponent<Toggle>()!.IsOn = true;
            cell.Node.Find("button")!.GetComponent<VQ_UIButton>()!.OnClick.Invoke();
        };
        list.UpdateData("B", 0);
        Assert.Equal(["click button", "selected B", "selection"], Told());
    }

    [Fact]
    public void A_cell_never_shows_the_look_of_the_item_before()
    {
        Open();
        Click(cell);
        Frames(1);
        list.RemoveData(0, true);
        list.AddData("B");
        Frames(1);
        Assert.Equal((cell, true, false), (list.GetCell("B")!, Shows("m_NormalState"), Shows("m_SelectedState")));
    }

    [Fact]
    public void Each_click_soon_after_another_is_a_double_click_too()
    {
        Open();
        for (int i = 0; i < 3; i++)
        {
            Click(cell);
            Frames(7);
        }
        Frames(10);
        Click(cell);
        Assert.Equal(
            [
                "click cell",
                "selected A",
                "selection",
                "click cell",
                "double click",
                "click cell",
                "double click",
                "click cell",
            ],
            Told()
        );
    }

    [Fact]
    public void A_cell_can_refuse_clicks_that_come_too_fast()
    {
        Open(("mPreventContinuousClick", true), ("mPreventContinuousTime", 0.5f));
        Frames(30);
        cell.onPreventContinuousClick!.AddListener(() => Heard.Add("refused"));
        cell.onEndPreventContinuousClick!.AddListener(() => Heard.Add("ready"));
        Click(cell);
        Frames(10);
        Click(cell);
        Frames(20);
        Click(cell);
        Assert.Equal(["click cell", "selected A", "selection", "refused", "ready", "click cell"], Told());
        list.RemoveData(0);
        Frames(40);
        Assert.Equal(["deselected "], Told());
    }
}
