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

    /// <summary>
    /// Returns the vector across a corner of a line. It is longer than one, so that the strip keeps its width on both
    /// sides, but at most four times, or a sharp corner would become a spike.
    /// </summary>
    /// <param name="to">The direction in which the line comes to the point, or zero where it begins.</param>
    /// <param name="from">The direction in which it goes on, or zero where it ends.</param>
    public static Vector3 AcrossCorner(Vector3 point, Vector3 to, Vector3 from, Camera? camera)
    {
        Vector3 before = Across(point, to, camera);
        Vector3 after = Across(point, from, camera);
        Vector3 middle = (before + after).Normalized;
        // Where the line turns straight back, both sides cancel out.
        if (middle == Vector3.Zero)
            return after;
        return middle / MathF.Max(Vector3.Dot(middle, after == Vector3.Zero ? before : after), 0.25f);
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
