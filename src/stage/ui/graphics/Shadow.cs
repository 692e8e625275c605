using Stage.Graphics;

namespace Stage.UI;

/// <summary>Draws the graphic a second time below itself, moved and in one colour.</summary>
public class Shadow : MeshEffect
{
    private const float Farthest = 600f;
    private Color effectColor = new(0, 0, 0, 0.5f);
    private Vector2 effectDistance = new(1, -1);
    private bool useGraphicAlpha = true;

    public Color EffectColor
    {
        get => effectColor;
        set
        {
            effectColor = value;
            Changed();
        }
    }
    public Vector2 EffectDistance
    {
        get => effectDistance;
        set
        {
            effectDistance = new(Maths.Clamp(value.X, -Farthest, Farthest), Maths.Clamp(value.Y, -Farthest, Farthest));
            Changed();
        }
    }

    /// <summary>Multiplies the effect's alpha with the graphic's.</summary>
    public bool UseGraphicAlpha
    {
        get => useGraphicAlpha;
        set
        {
            useGraphicAlpha = value;
            Changed();
        }
    }

    public override void ModifyMesh(UiMesh mesh) => DrawBelow(mesh, [effectDistance]);

    /// <summary>Prepends one tinted copy of the mesh for each offset, so that the original is drawn on top.</summary>
    private protected void DrawBelow(UiMesh mesh, ReadOnlySpan<Vector2> offsets)
    {
        if (!IsActive())
            return;
        UiVertex[] vertices = mesh.Vertices.ToArray();
        int[] indices = mesh.Indices.ToArray();
        mesh.Clear();
        foreach (Vector2 offset in offsets)
        {
            mesh.AddTriangles(vertices, indices);
            foreach (ref UiVertex vertex in mesh.Vertices[^vertices.Length..])
            {
                Color32 tint = effectColor;
                if (useGraphicAlpha)
                    tint.A = (byte)(tint.A * vertex.Color.A / 255);
                vertex.Position += (Vector3)offset;
                vertex.Color = tint;
            }
        }
        mesh.AddTriangles(vertices, indices);
    }
}
