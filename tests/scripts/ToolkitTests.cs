using Stage;
using Stage.UIEvents;
using Touching;

namespace Scripts.Tests;

/// <summary>Controls, texts, input and tweens as scripts use them.</summary>
public sealed class ToolkitTests : ApiTest
{
    [Fact]
    public void A_script_hears_a_stick_and_asks_for_it_by_name()
    {
        TouchStick stick = new SceneObject("Stick", typeof(RectNode)).AddComponent<TouchStick>();
        State.DoString("""
            heard = {}
            local stick = TouchHub.GetStick('Stick')
            stick.OnMoveStart:AddListener(function() heard[#heard + 1] = 'start' end)
            stick.OnMove:AddListener(function(value) heard[#heard + 1] = value.x .. ' ' .. TouchHub.GetAxis('Horizontal') end)
            stick.OnMoveEnd:AddListener(function() heard[#heard + 1] = 'end' end)
            """);
        PointerEventData finger = new(null) { Position = new(25, 0) };
        stick.OnPointerDown(finger);
        Frames(1);
        stick.OnPointerUp(finger);
        Assert.Equal("start 0.5 0.5 end", State.DoString<string>("return table.concat(heard, ' ')"));
    }
}
