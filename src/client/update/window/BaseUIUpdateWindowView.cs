/*
 * Looks up the update window's controls once, when the view is created, and keeps them in
 * protected fields for the derived window. Prefab and paths belong together, so moving or renaming
 * a node in the template means changing its path here. A missing control stops creation with an
 * exception, except for the video panel, which is declared nullable. The fields are null until
 * OnCreated has run, whatever their types say, so derived code may use them only after that.
 */
using Stage.UI;
using VQ.Manager;

namespace VQ.UI;

/// <summary>Finds the update window's controls by their paths in its template.</summary>
public abstract class BaseUIUpdateWindowView : VQ_ViewBase, IForward
{
    internal const string TemplateName = "UIUpdateWindow";

    protected Text _info = null!;
    protected Text _percent = null!;
    protected Text _gameVersion = null!;
    protected Image _progress_value = null!;

    /// <summary>The dialog with one button.</summary>
    protected SceneObject _tipsPane = null!;
    protected Button _tipsButton = null!;
    protected Text _tipsConfirmTitle = null!;
    protected Text _tipsButtonText = null!;
    protected Text _tipsText = null!;

    protected Button _btn_Fix = null!;
    protected Button _btn_Guide = null!;

    /// <summary>The dialog with two buttons.</summary>
    protected SceneObject _msgboxPanel = null!;
    protected Text _msgText = null!;
    protected Text _MessageboxTitle = null!;
    protected Text _okBtnText = null!;
    protected Text _cancelBtnText = null!;
    protected Button _okBtn = null!;
    protected Button _cancelBtn = null!;

    protected SceneObject? _videoPanel;

    public override void OnCreated()
    {
        base.OnCreated();
        // A view owned by the root object skips the lookup, so its control fields stay null.
        if (Owner == VQ_ViewManager.root)
            return;
        _info = Find<Text>("SafeArea/progress/info");
        _percent = Find<Text>("SafeArea/progress/percent");
        _progress_value = Find<Image>("SafeArea/progress/progress_value");
        // The panel's own object is kept because the dialog is shown and hidden through it.
        _tipsPane = Find<RectNode>("SafeArea/Confirm").Owner;
        _tipsButton = Find<Button>("SafeArea/Confirm/Image/BtnSelect");
        _tipsConfirmTitle = Find<Text>("SafeArea/Confirm/Image/Title");
        _tipsButtonText = Find<Text>("SafeArea/Confirm/Image/BtnSelect/Text");
        _tipsText = Find<Text>("SafeArea/Confirm/Image/TextSelect");
        _btn_Fix = Find<Button>("SafeArea/btn_Fix");
        _btn_Guide = Find<Button>("SafeArea/btn_Guide");
        _gameVersion = Find<Text>("SafeArea/game_version_text");
        _msgboxPanel = Find<RectNode>("SafeArea/Messagebox").Owner;
        _msgText = Find<Text>("SafeArea/Messagebox/Image/TextSelect");
        _MessageboxTitle = Find<Text>("SafeArea/Messagebox/Image/Title");
        _okBtn = Find<Button>("SafeArea/Messagebox/Image/BtnOk");
        _cancelBtn = Find<Button>("SafeArea/Messagebox/Image/BtnCancel");
        _okBtnText = Find<Text>("SafeArea/Messagebox/Image/BtnOk/Text");
        _cancelBtnText = Find<Text>("SafeArea/Messagebox/Image/BtnCancel/Text");
        _videoPanel = Util.Child(Node, "BG/video");
        // Step adds to the current fill, so the bar must not start from whatever the template
        // holds.
        _info.TextValue = "";
        _progress_value.FillAmount = 0f;
    }

    /// <summary>
    /// Naming the type and path makes a template mismatch show at creation, not as a null reference
    /// in some later handler.
    /// </summary>
    private T Find<T>(string path)
        where T : class =>
        VQ_Base.FindProperty<T>(Node, path)
        ?? throw new InvalidOperationException($"The update window has no {typeof(T).Name} at {path}.");

    public override SceneObject? GetViewPrefab() => PackagedResources.Load<SceneObject>(TemplateName);

    public virtual void OnSureClick() { }
}
