/// <summary>Logs when the object's renderer leaves the view of the last camera, and when it enters one.</summary>
public class Test_BecameInvisible : ScriptComponent
{
    protected override void WhenInvisible() => DebugLog.Error(Name + "   隐藏");

    protected override void WhenVisible() => DebugLog.Error(Name + "   显示");
}
