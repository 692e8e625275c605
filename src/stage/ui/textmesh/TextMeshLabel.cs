using Stage;
using Stage.Events;
using Stage.UI;

namespace TextMesh;

/// <summary>The UI component that displays a <see cref="TextMeshBase"/> text.</summary>
public class TextMeshLabel : TextMeshBase
{
    private bool autoSizeContainer;

    /// <summary>Raised after the text was laid out, before its mesh goes to the canvas.</summary>
    [NotAuthored]
    public StageEvent OnPreRenderText { get; set; } = new();

    /// <summary>Resizes the rectangle to the preferred size of the text.</summary>
    public bool AutoSizeTextContainer
    {
        get => autoSizeContainer;
        set
        {
            autoSizeContainer = value;
            SetLayoutDirty();
        }
    }

    /// <summary>
    /// Moves the edges of the rectangle mask above, for this label only: left, bottom, right and top, in the canvas's
    /// units. Positive values move an edge outwards.
    /// </summary>
    public Vector4 MaskOffset
    {
        get;
        set
        {
            field = value;
            RecalculateClipping();
        }
    }

    internal override Rect ClipWithin(Rect opening) =>
        Rect.MinMax(
            opening.XMin - MaskOffset.X,
            opening.YMin - MaskOffset.Y,
            opening.XMax + MaskOffset.Z,
            opening.YMax + MaskOffset.W
        );

    public override void SetLayoutDirty()
    {
        base.SetLayoutDirty();
        FitContainer();
    }

    private void FitContainer()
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
