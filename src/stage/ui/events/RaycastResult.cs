namespace Stage.UIEvents;

/// <summary>One object that a ray cast found.</summary>
public struct RaycastResult
{
    public SceneObject? Object;
    public Raycaster? Module;
    public float Distance;

    /// <summary>The index in the list of hits.</summary>
    public float Index;

    /// <summary>The index in the draw order of its canvas.</summary>
    public int Depth;
    public int SortingLayer;
    public int SortingOrder;
    public Vector2 ScreenPosition;
    public Vector3 WorldPosition;
    public Vector3 WorldNormal;

    public readonly bool IsValid => Module != null && Object != null;
}
