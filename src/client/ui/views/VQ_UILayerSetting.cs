namespace VQ.UI;

/// <summary>The settings of a view, stored on its template. Most of them are read only by scripts.</summary>
public class VQ_UILayerSetting : ScriptComponent
{
    public enum ViewDelModeE : byte
    {
        Destroy,
        Cache,
    }

    public enum ViewType : byte
    {
        VIEW,
        TIPS,
    }

    /// <summary>What becomes of the view when it closes.</summary>
    public ViewDelModeE DelMode;
    public bool IsAddMask;

    /// <summary>A click beside the view asks the view's script to close it.</summary>
    public bool ClickMaskCloseView;
    public bool IsForward;
    public bool IsFoceClose;
    public ViewType viewType;
    public bool PreventOtherView;
    public bool NeedCloseCamera;
    public bool NeedCloseMainView;
    public bool OpenShowBlackScreen;
    public bool CloseShowBlackScreen;

    /// <summary>The colour of every background mask.</summary>
    public static Color MaskColor => new Color32(6, 9, 14, 148);
}
