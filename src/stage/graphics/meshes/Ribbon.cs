namespace Stage.Graphics;

/// <summary>
/// Appends a strip of quads to a <see cref="DynamicGeometry"/>, one cross-section at a time. The texture's u runs along
/// the strip and its v across it.
/// </summary>
public ref struct Ribbon(DynamicGeometry geometry)
{
    private DynamicVertex top;
    private DynamicVertex bottom;
    private bool hasSection;

    /// <summary>Returns the unit vector across a line that turns a strip along it towards the camera.</summary>
    /// <param name="camera">Null means a viewer who looks along +z.</param>
    public static Vector3 Across(Vector3 point, Vector3 direction, Camera? camera)
    {
        Vector3 view =
            camera == null ? Vector3.Forward
            : camera.Orthographic ? camera.Node.Forward
            : point - camera.Node.Position;
        return Vector3.Cross(view, direction).Normalized;
    }

    /// <summary>Adds a cross-section and joins it to the previous one.</summary>
    /// <param name="across">The vector from the strip's bottom edge to its top edge.</param>
    public void Add(Vector3 center, Vector3 across, Color32 color, float u)
    {
        DynamicVertex nextTop = new(center + across * 0.5f, color, new(u, 1f));
        DynamicVertex nextBottom = new(center - across * 0.5f, color, new(u, 0f));
        if (hasSection)
        {
            Span<DynamicVertex> quad = geometry.AddQuads(1);
            quad[0] = bottom;
            quad[1] = top;
            quad[2] = nextTop;
            quad[3] = nextBottom;
        }
        top = nextTop;
        bottom = nextBottom;
        hasSection = true;
    }

    /// <summary>Leaves a gap: the next cross-section begins a new strip.</summary>
    public void Break() => hasSection = false;
}
