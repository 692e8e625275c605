public static class VQ_GeometryUtility
{
    /// <summary>Whether a box lies at least partly inside the camera's frustum. False without a camera.</summary>
    public static bool IsRendering(Camera? camera, Bounds bounds) => camera != null && camera.IsInView(bounds);
}
