/// <summary>Caches the main camera until it is destroyed.</summary>
public static partial class CameraManager
{
    [PerHost]
    private static Camera? cam;

    public static Camera? MainCamera => cam != null ? cam : cam = Camera.Main;
}
