using Stage.UI;

/// <summary>
/// Draws a ribbon behind a moving UI point. The target's world position is used directly as a mesh coordinate, so the
/// trail belongs at the lower left corner of an unscaled overlay canvas.
/// </summary>
public class UITrailRenderer : Graphic
{
    /// <summary>One end of a cross-section of the ribbon.</summary>
    public sealed class Vertex(Vector3 centerPosition, Vector3 derivedDirection, float halfWidth)
    {
        private readonly float creationTime = Time.Now;

        public Vector3 Position { get; private set; } = centerPosition + derivedDirection * halfWidth;
        public float TimeAlive => Time.Now - creationTime;

        public void AdjustWidth(float half) => Position = centerPosition + derivedDirection * half;
    }

    /// <summary>The lifetime of a cross-section, in seconds.</summary>
    public float lifeTime = 0.2f;

    /// <summary>The age at which a cross-section starts to change its width.</summary>
    public float changeTime = 0.01f;
    public float widthStart = 50f;
    public float widthEnd;

    /// <summary>The target must move further than this before a cross-section is added.</summary>
    public float vertexDistanceMin = 1f;

    /// <summary>Freezes the ribbon.</summary>
    public bool pausing;

    /// <summary>The target if <see cref="rt"/> is null.</summary>
    public Vector3 anchor = new(200f, 200f, 0f);

    /// <summary>The rectangle to follow.</summary>
    public RectNode? rt;

    // All three lists have the newest entry first. The centres have one extra, older entry at the end.
    private readonly List<Vector3> centerPositions = [];
    private readonly List<Vertex> leftVertices = [];
    private readonly List<Vertex> rightVertices = [];

    public override Texture? MainTexture =>
        MaterialForRendering is var material && material != null ? material.MainTexture : null;

    private Vector3 Target => rt != null ? rt.Position : anchor;

    protected override void WhenCreated()
    {
        base.WhenCreated();
        centerPositions.Add(Target);
        RectNode!.Pivot = Vector2.Zero;
        RectNode.AnchorMin = Vector2.Zero;
        RectNode.AnchorMax = Vector2.Zero;
    }

    protected override void EachFrame()
    {
        if (!pausing)
            SetAllDirty();
    }

    protected override void UpdateGeometry()
    {
        if (pausing)
            return;
        bool added = TryAddCrossSection();
        bool removed = TryRemoveExpired();
        if (!added && !removed)
            return;
        if (widthStart != widthEnd)
            UpdateWidths();
        base.UpdateGeometry();
    }

    private bool TryAddCrossSection()
    {
        Vector3 target = Target;
        Vector3 movement = target - centerPositions[0];
        if (!(movement.SqrLength > vertexDistanceMin * vertexDistanceMin))
            return false;
        Vector3 side = Vector3.Cross(new(0f, 0f, -1f), movement.Normalized).Normalized;
        leftVertices.Insert(0, new(target, -side, widthStart / 2f));
        rightVertices.Insert(0, new(target, side, widthStart / 2f));
        centerPositions.Insert(0, target);
        return true;
    }

    private bool TryRemoveExpired()
    {
        int before = leftVertices.Count;
        while (leftVertices.Count > 0 && leftVertices[^1].TimeAlive > lifeTime)
        {
            leftVertices.RemoveAt(leftVertices.Count - 1);
            rightVertices.RemoveAt(rightVertices.Count - 1);
            centerPositions.RemoveAt(centerPositions.Count - 1);
        }
        return leftVertices.Count < before;
    }

    private void UpdateWidths()
    {
        for (int i = 0; i < leftVertices.Count; i++)
        {
            float age = leftVertices[i].TimeAlive;
            if (age <= changeTime)
                continue;
            float width = widthStart - (widthStart - widthEnd) * (age - changeTime) / (lifeTime - changeTime);
            leftVertices[i].AdjustWidth(width / 2f);
            rightVertices[i].AdjustWidth(width / 2f);
        }
    }

    protected override void OnPopulateMesh(UiMesh mesh)
    {
        for (int i = 0; i < leftVertices.Count; i++)
        {
            float ageSpan = leftVertices[^1].TimeAlive - leftVertices[0].TimeAlive;
            float u = ageSpan > 0f ? leftVertices[i].TimeAlive / ageSpan : 0f;
            mesh.AddVertex(leftVertices[i].Position, Color, new(u, 0f));
            mesh.AddVertex(rightVertices[i].Position, Color, new(u, 1f));
            if (i == 0)
                continue;
            mesh.AddTriangle(2 * i - 2, 2 * i - 1, 2 * i + 1);
            mesh.AddTriangle(2 * i - 2, 2 * i + 1, 2 * i);
        }
    }
}
