namespace Stage;

/// <summary>The points p with dot(normal, p) + distance = 0; the normal's side counts as positive.</summary>
public readonly struct Plane(Vector3 normal, float distance)
{
    public readonly Vector3 Normal = normal;
    public readonly float Distance = distance;

    public Plane(Vector3 normal, Vector3 point)
        : this(normal.Normalized, -Vector3.Dot(normal.Normalized, point)) { }

    public float DistanceTo(Vector3 point) => Vector3.Dot(Normal, point) + Distance;

    /// <summary>
    /// Finds the distance at which a ray hits the plane. Returns false if it is parallel or points away.
    /// </summary>
    public bool Raycast(Ray ray, out float at)
    {
        float along = Vector3.Dot(ray.Direction, Normal);
        at = MathF.Abs(along) < 1e-8f ? 0f : -DistanceTo(ray.Origin) / along;
        return at > 0f;
    }
}
