using Stage.Graphics;
using Stage.UI;

namespace VQ.UI;

/// <summary>
/// Replaces the vertex colours of a graphic with a ramp from left to right or from top to bottom. The range of the ramp
/// always includes the pivot.
/// </summary>
public class VQ_UIGradient : MeshEffect
{
    public enum DIRECTION
    {
        HORIZONTAL,
        VERTICAL,
    }

    public DIRECTION Direction;
    public Gradient GradientColor = new();

    public override void ModifyMesh(UiMesh mesh)
    {
        if (!IsActive())
            return;
        float min = 0f;
        float max = 0f;
        foreach (ref UiVertex vertex in mesh.Vertices)
            (min, max) = (MathF.Min(min, Along(vertex)), MathF.Max(max, Along(vertex)));
        foreach (ref UiVertex vertex in mesh.Vertices)
            vertex.Color = GradientColor.Evaluate(Maths.InverseLerp(min, max, Along(vertex)));
    }

    private float Along(in UiVertex vertex) =>
        Direction == DIRECTION.HORIZONTAL ? vertex.Position.X : -vertex.Position.Y;
}
