using Stage.UI;
using VQ.Manager;
using VQ.UI;

/// <summary>Explains the permissions that the app will request. Start-up continues when the player confirms.</summary>
public class UIPermissionListView : BootScreen
{
    private const string Center = "SafeArea/Center/";
    private const string List = Center + "sv_List/Viewport/Content";
    private const string ReadStorage = "android.permission.READ_EXTERNAL_STORAGE";

    protected override void SetUp()
    {
        VQ_UIButton? sure = VQ_Base.FindProperty<VQ_UIButton>(Node, Center + "btn_Sure");
        if (sure != null)
            sure.OnClick.AddListener(Exit);
    }

    public override void OnOpened()
    {
        base.OnOpened();
        DownloadLanguageJsonDataItem texts = VQ_LocalLanguageManager.GetInstance().m_JsonData ?? new();
        Show(Center + "lab_Title", texts.Permission_Title);
        Show(Center + "lab_Desc0", texts.Permission_Desc0);
        Show(Center + "lab_Desc1", texts.Permission_Desc1);
        Show(Center + "btn_Sure/Text", texts.Tips_Confirm_Str);
        ShowCell(0, texts.Permission_Cell0_Title, texts.Permission_Cell0_Desc);
        ShowCell(1, texts.Permission_Cell1_Title, texts.Permission_Cell1_Desc);
        ShowCell(2, texts.Permission_Cell2_Title, texts.Permission_Cell2_Desc);
        if (VQ_LuaDefine.GetREGION_ID() is 2 or 4)
            LeaveOutPhone();
    }

    /// <summary>Hides the phone permission, which the builds for some regions never request.</summary>
    private void LeaveOutPhone()
    {
        SceneObject? cell = Util.Child(Node, List + "/Cell2");
        if (cell != null)
            cell.SetActive(false);
        HorizontalLayout? group = VQ_Base.FindProperty<HorizontalLayout>(Node, List);
        if (group != null)
            group.ChildAlignment = TextAnchor.UpperCenter;
    }

    private void ShowCell(int number, string title, string description)
    {
        Show($"{List}/Cell{number}/lab_ListTitle", title);
        Show($"{List}/Cell{number}/lab_ListDesc", description);
    }

    private void Show(string path, string text)
    {
        Text? label = VQ_Base.FindProperty<Text>(Node, path);
        if (label != null)
            label.TextValue = text;
    }

    public override void Exit()
    {
        base.Exit();
        if (!Permissions.IsGranted(ReadStorage))
            Permissions.Request(ReadStorage);
    }
}
