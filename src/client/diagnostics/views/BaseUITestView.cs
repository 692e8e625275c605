using Stage.UI;
using VQ.Manager;
using VQ.UI;

/// <summary>Finds the controls of the template "UITest", and connects its toggle and list to the hooks.</summary>
public class BaseUITestView : VQ_ViewBase
{
    public static class TVTestListView
    {
        /// <summary>The controls of one cell of the list.</summary>
        public class Cell
        {
            public Button? _cellBut;
        }

        public static Cell Get(VQ_UIListViewCell cell) =>
            new() { _cellBut = VQ_Base.FindProperty<Button>(cell.Node, "cellBut") };
    }

    protected Image? _backImage;
    protected Button? _anNiu;
    protected Toggle? _toggle;
    protected VQ_UIListView? _testListView;

    public override SceneObject? GetViewPrefab() => VQ_ResourceManager.LoadAsset<SceneObject>("UITest");

    public override void OnCreated()
    {
        base.OnCreated();
        // The view manager puts a temporary instance on its root, only to ask it for the template.
        if (Node == VQ_ViewManager.RootTransform)
            return;
        _backImage = VQ_Base.FindProperty<Image>(Node, "BackImage");
        _anNiu = VQ_Base.FindProperty<Button>(Node, "Item/AnNiu");
        _toggle = VQ_Base.FindProperty<Toggle>(Node, "Item/Toggle");
        RegisterToggleEvent(_toggle);
        _testListView = VQ_Base.FindProperty<VQ_UIListView>(Node, "TestListView")!;
        _testListView.onInit = OnListViewInit;
        _testListView.onCellCreated = OnCellCreated;
        _testListView.onClick = OnListViewCellClick;
        _testListView.onValueChange = OnListViewValueChange;
        _testListView.onClickEnd = OnListViewClickCellEnd;
        _testListView.onSelected = OnListViewSelected;
        _testListView.onDeselected = OnListViewDeselected;
        _testListView.onLongPressEvent = OnListViewLongPress;
    }
}
