namespace VQ.UI;

/// <summary>The stick of a skill.</summary>
public class VQ_Joystick : ScriptComponent
{
    public Action<VQ_Joystick, Vector2>? Direction { get; set; }
    public Action<VQ_Joystick, Vector2, float>? Direction2 { get; set; }
    public bool isCanUse { get; set; } = true;
    public Action<SceneObject, VQ_Joystick>? OnUp { get; set; }
    public Action<SceneObject, VQ_Joystick>? OnDown { get; set; }
    public Action<SceneObject, VQ_Joystick>? OnClick { get; set; }
    public void ResetMenu() { }
}
