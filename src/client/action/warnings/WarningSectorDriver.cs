/// <summary>A warning in the shape of a circle, a ring or a sector. It fills from the inside.</summary>
public class WarningSectorDriver : WarningDriver
{
    public void SetCircle(float radius, float edgeWidth) => SetShape(radius, 0f, 360f, edgeWidth, 0f);

    public void SetRing(float outerRadius, float innerRadius, float edgeWidth) =>
        SetShape(outerRadius, innerRadius, 360f, edgeWidth, edgeWidth);

    /// <param name="angle">The whole opening in degrees, around the forward axis.</param>
    public void SetSector(float radius, float angle, float edgeWidth) =>
        SetShape(radius, 0f, angle, edgeWidth, edgeWidth);

    private void SetShape(float outer, float inner, float angle, float edge, float innerEdge)
    {
        outer = ClampLength(outer);
        inner = Maths.Clamp(inner, 0f, outer);
        mFillRange = outer - inner;
        Write(
            ("_OuterRadius", outer),
            ("_OuterEdgeWidth", ClampLength(edge)),
            ("_InnerRadius", inner),
            ("_InnerEdgeWidth", ClampLength(innerEdge)),
            ("_FillEdgeWidth", ClampLength(edge)),
            ("_SectorAngle", Maths.Clamp(angle, 0f, 360f))
        );
    }
}
