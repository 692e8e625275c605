using VQEngine.Engine.Event.System;

/// <summary>Takes one message from the pool and fills it. It neither sends nor returns it.</summary>
public class Test_EVentMessage : ScriptComponent
{
    protected override void WhenStarted() =>
        VQ_EventMessage.NewEventMessage().SetData(VQ_EvnetTypeE.LogCustomEventDot, "", "LuaCode");
}
