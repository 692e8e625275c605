namespace Stage.UI;

// Lets masks clip renderers, such as particles. Those are drawn before or after their canvas, when no stencil bit is
// set.
public partial class Mask
{
    /// <summary>
    /// If the material uses the stencil, writes the bits of the masks above the renderer until the result is disposed.
    /// </summary>
    internal static StencilScope RestoreStencil(Renderer? renderer, SceneMaterial material)
    {
        if (material.Stencil is null || renderer == null)
            return default;
        DrawMasksAbove(renderer.Node, clear: false);
        return new(renderer.Node);
    }

    internal readonly struct StencilScope(SceneNode? node) : IDisposable
    {
        public void Dispose()
        {
            if (node != null)
                DrawMasksAbove(node, clear: true);
        }
    }

    /// <summary>Draws the outermost mask first, because each mask writes only inside those around it.</summary>
    private static void DrawMasksAbove(SceneNode node, bool clear)
    {
        SceneNode? parent = node.Parent;
        if (parent == null || EndsMasks(node))
            return;
        DrawMasksAbove(parent, clear);
        if (parent.Owner.TryGetComponent(out Mask? mask))
            mask.DrawShape(clear ? mask.ClearingMaterial : mask.invisibleMarking);
    }

    private void DrawShape(SceneMaterial? material)
    {
        Graphic? shape = Graphic;
        if (
            material == null
            || shape == null
            || !shape.IsActive()
            || shape.Slot is not { Shown: true, Drawing: { } canvas }
        )
            return;
        UiRenderer mesh = shape.Renderer;
        StageHost.Current.Graphics.Draw(
            canvas.Drawing,
            new(mesh.FirstIndexInCanvas, mesh.IndexCount, material, mesh.Texture, mesh.Clip)
        );
    }
}
