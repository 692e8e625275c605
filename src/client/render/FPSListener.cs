/// <summary>Tells the scripts when the frame rate stays too low.</summary>
public class FPSListener : ScriptComponent
{
    /// <summary>Without a callback the earlier one stays.</summary>
    public static void EnableFPSListener(bool enable, Action? callback = null) { }
}
