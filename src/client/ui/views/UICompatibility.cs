using Touching;

/// <summary>Lets a control in a template choose whether touches on the UI also count as gestures.</summary>
public class UICompatibility : ScriptComponent
{
    public void SetCompatibility(bool value) => TouchHub.Instance.UICompatibility = value;
}
