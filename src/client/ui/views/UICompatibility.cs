using Touching;

/// <summary>Lets a template's control decide whether touches on the user interface count as gestures too.</summary>
public class UICompatibility : ScriptComponent
{
    public void SetCompatibility(bool value) => TouchHub.Instance.UICompatibility = value;
}
