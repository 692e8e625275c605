namespace Stage;

/// <summary>A ray with an origin and a unit direction.</summary>
public readonly struct Ray(Vector3 origin, Vector3 direction)
{
    public readonly Vector3 Origin = origin;
    public readonly Vector3 Direction = direction.Normalized;

    public Vector3 GetPoint(float distance) => Origin + Direction * distance;
}
