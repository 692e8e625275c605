/*
 * Lets a game script drive the panel manager and checks what comes back. The script's StartUp
 * creates one panel twice, asks for one without a template, sends an event to the panel's
 * ScriptView and closes it. It prints each result, and the test compares these lines, in their
 * order, with Heard.
 */
namespace Client.Tests;

/// <summary>The application frame's panels in a running game.</summary>
public sealed class PanelTests()
    : GameTest(
        ("UI/Notice.template.json", """{ "name": "Other", "RectNode": {} }"""),
        (
            "scripts/Logic/GameMain.lua",
            """
            local panels, events = AppFrame.FrameUtility.GetPanelManager(), VQEngine.Engine.Event.System
            Notice = { OnMessage = function(message) print("> " .. message.Body) end }
            GameMain = {}
            function GameMain.StartUp()
                local shown
                panels:CreatePanel("UI/Notice", function(panel) shown = panel end)
                panels:CreatePanel("UI/Notice", function(panel) print("> same " .. tostring(panel == shown)) end)
                panels:CreatePanel("UI/None", function(panel) print("> " .. tostring(panel)) end)
                events.VQ_EventSystem.GetInstance():AddEvent("News", shown:GetComponent(AppFrame.ScriptView))
                events.VQ_EventMessage.NewEventMessage():SetDataAutoFire("News", "rain", "")
                panels:ClosePanel("UI/Notice")
                StartRoutine(function()
                    WaitFrames(2)
                    print("> closed " .. tostring(shown:IsNil()))
                    print("> StartUp")
                end)
            end
            """
        )
    )
{
    [Fact]
    public void A_panel_is_made_once_hears_messages_and_closes()
    {
        // The script prints "StartUp" itself, at the end of its routine and two frames after
        // ClosePanel, so the closing is over by then. "nil" is the answer for the panel without a
        // template, and "rain" is the message body that reached Notice.OnMessage.
        StartGame();
        Assert.Equal(["same true", "nil", "rain", "closed true", "StartUp"], Heard);
    }
}
