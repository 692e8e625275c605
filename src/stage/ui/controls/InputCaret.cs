namespace Stage.UI;

/// <summary>
/// Draws the caret of a text field, and either the selection or the underline of the IME composition.
/// </summary>
internal sealed class InputCaret : MaskableGraphic
{
    private List<Rect> marks = [];
    private Rect? bar;
    private bool isOn;

    public void Show(List<Rect> marked, Rect? caret)
    {
        marks = marked;
        bar = caret;
        isOn = true;
        SetVerticesDirty();
    }

    public void Blink(bool on)
    {
        if (isOn == on || bar is null)
            return;
        isOn = on;
        SetVerticesDirty();
    }

    protected override void OnPopulateMesh(UiMesh mesh)
    {
        foreach (Rect rect in marks)
            mesh.AddQuad(rect.Min, rect.Max, Color, Vector2.Zero, Vector2.One);
        if (isOn && bar is { } caret)
            mesh.AddQuad(caret.Min, caret.Max, Color, Vector2.Zero, Vector2.One);
    }
}
