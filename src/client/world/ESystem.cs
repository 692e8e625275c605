/// <summary>The environment of a scene: time of day, weather, fog and the global values that shaders read.</summary>
public class ESystem : ScriptComponent
{
    /// <summary>Sets the global shader values back to those of a scene without environment.</summary>
    public static void ResetGlobalParams() { }
}
