namespace Stage.Graphics;

/// <summary>
/// A vertex of a <see cref="DynamicGeometry"/>. The position is in world space and the colour is sRGB.
/// </summary>
public readonly record struct DynamicVertex(Vector3 Position, Color32 Color, Vector2 Uv);
