using OrxPostProcess;
using VQ.UI;

namespace VQ.Manager;

/// <summary>
/// What the client loads from the installed package, also when the game reads archives: most of it is shown before an
/// update. The packer refuses updates that would change it.
/// </summary>
public static class PackagedAssets
{
    public static readonly string[] Names =
    [
        Main.GameScene,
        VQ_ViewManager.RootName,
        VQ_ViewManager.DontDelRootName,
        VQ_ViewManager.EventSystemName,
        VQ_LocalLanguage.AssetName,
        BaseUIUpdateWindowView.TemplateName,
        UIUpdateWindowView.FontName,
        ScreenEffects.DataName,
        nameof(UICGView),
        nameof(UIPermissionListView),
    ];
}
