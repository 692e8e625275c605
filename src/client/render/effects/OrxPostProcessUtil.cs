namespace OrxPostProcess;

/// <summary>Converts the placement of a picture on the screen into the tiling and offset that sample it.</summary>
public static class OrxPostProcessUtil
{
    public static readonly Vector2 OriginCenter = new(0.5f, 0.5f);
    public static readonly Vector2 OriginStart = new(0f, 0f);

    /// <summary>The placement, and the tiling, of a picture that just covers the screen.</summary>
    internal static readonly Vector4 WholeScreen = new(1, 1, 0, 0);

    /// <param name="st">Scales the picture about the origin by x and y, then moves it by z and w.</param>
    public static Vector4 ScaleOffsetToTillingOffset(Vector4 st, Vector2 origin)
    {
        float x = 1f / AwayFromZero(st.X);
        float y = 1f / AwayFromZero(st.Y);
        return new(x, y, origin.X - x * (origin.X + st.Z), origin.Y - y * (origin.Y + st.W));
    }

    /// <summary>Also scales the width so that the picture keeps its aspect ratio.</summary>
    public static Vector4 ScaleOffsetToTillingOffsetFixedAspect(
        Vector4 st,
        Vector2 origin,
        float srcW,
        float srcH,
        float dstW,
        float dstH
    ) => ScaleOffsetToTillingOffset(st with { X = st.X * srcW * dstH / MathF.Max(1f, srcH * dstW) }, origin);

    public static Vector4 ScaleOffsetToTillingOffsetFixedAspect(
        Vector4 st,
        Vector2 origin,
        float srcAspect,
        float dstAspect
    ) => ScaleOffsetToTillingOffset(st with { X = st.X * srcAspect / MathF.Max(0.001f, dstAspect) }, origin);

    public static Vector4 ScaleOffsetToTillingOffsetFixedAspect(
        Vector4 st,
        Vector2 origin,
        Texture? texture,
        bool keepAspect,
        float dstW,
        float dstH
    )
    {
        if (texture == null)
            return WholeScreen;
        return keepAspect
            ? ScaleOffsetToTillingOffsetFixedAspect(st, origin, texture.Width, texture.Height, dstW, dstH)
            : ScaleOffsetToTillingOffset(st, origin);
    }

    private static float AwayFromZero(float scale) => scale < 0f ? MathF.Min(-0.001f, scale) : MathF.Max(0.001f, scale);
}
