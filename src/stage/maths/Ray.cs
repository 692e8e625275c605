namespace Stage;

/// <summary>A half line; the direction has length one.</summary>
public readonly struct Ray(Vector3 origin, Vector3 direction)
{
    public readonly Vector3 Origin = origin;
    public readonly Vector3 Direction = direction.Normalized;

    public Vector3 GetPoint(float distance) => Origin + Direction * distance;
}
