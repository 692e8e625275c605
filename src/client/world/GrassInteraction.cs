/// <summary>Bends the grass around those who walk through it.</summary>
public partial class GrassInteraction : ScriptComponent
{
    // The quality tier sets these two.
    [PerHost]
    public static bool s_EnableGrassAnim = true;

    [PerHost]
    public static bool s_EnableGrassObstacleAnim = true;
}
