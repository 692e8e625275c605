/// <summary>An ellipse, or a sector of one, in which the grass bends outwards for one frame.</summary>
public struct GrassAnimArea
{
    /// <summary>The world x and z of the centre.</summary>
    public Vector2 pos;

    /// <summary>The angle of the source's right axis in the horizontal plane, counted from +x towards +z.</summary>
    public float dirRadian;

    /// <summary>The radii to the side and to the front.</summary>
    public Vector2 radius;
    public float amplitude;

    /// <summary>Degrees from the front: the bend is full up to x and ends at y.</summary>
    public Vector2 fadeAngles;
}
