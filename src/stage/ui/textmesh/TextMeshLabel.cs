using Stage;
using Stage.Events;
using Stage.UI;

namespace TextMesh;

/// <summary>Text of the UI with the finer settings of this module.</summary>
public class TextMeshLabel : TextMeshBase
{
    private bool autoSizeContainer;

    /// <summary>The text was laid out anew, and its triangles are about to go to the canvas.</summary>
    [NotAuthored]
    public StageEvent OnPreRenderText { get; set; } = new();

    /// <summary>The rectangle takes the text's own size.</summary>
    public bool AutoSizeTextContainer
    {
        get => autoSizeContainer;
        set
        {
            autoSizeContainer = value;
            SetLayoutDirty();
            Follow();
        }
    }

    public override string TextValue
    {
        get => base.TextValue;
        set
        {
            base.TextValue = value;
            Follow();
        }
    }

    protected override void WhenEnabled()
    {
        base.WhenEnabled();
        Follow();
    }

    private void Follow()
    {
        if (autoSizeContainer && IsInScene && Font != null)
            RectNode!.SizeDelta = GetPreferredValues(TextValue);
    }

    protected override void OnPopulateMesh(UiMesh mesh)
    {
        base.OnPopulateMesh(mesh);
        OnPreRenderText.Invoke();
    }
}
