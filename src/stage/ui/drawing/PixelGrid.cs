namespace Stage.UI;

/// <summary>The screen's pixel grid in the space of a canvas.</summary>
/// <param name="Origin">The canvas's pivot on the screen.</param>
/// <param name="Pixels">Pixels per canvas unit, or 0 if the canvas is rotated or in world space.</param>
/// <param name="Scale">The scale relative to the root canvas.</param>
internal readonly record struct PixelGrid(Vector2 Origin, float Pixels, float Scale)
{
    public static PixelGrid Of(Canvas canvas)
    {
        Canvas root = canvas.RootCanvas;
        Matrix4x4 toRoot =
            root == canvas
                ? Matrix4x4.Identity
                : canvas.Node.LocalToWorld * RectNodeUtility.PlaneInverse(root.Node.LocalToWorld);
        float scale = LargerSide(toRoot);
        if (root.RenderMode == CanvasRenderMode.World || !IsUpright(toRoot))
            return new(default, 0f, scale);
        Vector2 pivot = new(toRoot[3, 0], toRoot[3, 1]);
        return new((pivot - ((RectNode)root.Node).Rect.Min) * root.ScaleFactor, scale * root.ScaleFactor, scale);
    }

    public bool IsNear(PixelGrid other) =>
        Vector2.Distance(Origin, other.Origin) < 0.05f
        && MathF.Abs(Pixels - other.Pixels) < 1e-4f
        && MathF.Abs(Scale - other.Scale) < 1e-4f;

    /// <summary>Returns the matrix with its origin snapped to the nearest pixel corner.</summary>
    public Matrix4x4 Snap(Matrix4x4 toCanvas)
    {
        if (Pixels <= 0f || !IsUpright(toCanvas))
            return toCanvas;
        // Centred layouts often land exactly on half a pixel. The bias keeps the rounding stable there.
        for (int axis = 0; axis < 2; axis++)
            toCanvas[3, axis] =
                (MathF.Floor(toCanvas[3, axis] * Pixels + Origin[axis] + 0.53f) - Origin[axis]) / Pixels;
        return toCanvas;
    }

    /// <summary>Returns the scale of the matrix relative to the root canvas.</summary>
    public float ScaleOf(in Matrix4x4 toCanvas) => LargerSide(toCanvas) * Scale;

    private static float LargerSide(in Matrix4x4 m) =>
        MathF.Max(m.MultiplyVector(Vector3.Right).Length, m.MultiplyVector(Vector3.Up).Length);

    private static bool IsUpright(in Matrix4x4 m) =>
        MathF.Abs(m[0, 1]) + MathF.Abs(m[1, 0]) < 1e-4f && m[0, 0] > 0f && m[1, 1] > 0f;
}
