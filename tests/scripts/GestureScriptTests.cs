/*
 * Feeds made-up touches to the host and checks what swipe and pinch handlers written in Lua add up
 * to. The handlers keep their sums in Lua globals, which the last script asserts.
 */
using Stage;

namespace Scripts.Tests;

public sealed class GestureScriptTests : ApiTest
{
    private void Touch(int finger, float x, TouchPhase phase)
    {
        Host.Input.FeedTouch(finger, new(x, 100), phase);
        Frames(1);
    }

    [Theory]
    [InlineData("turn")]
    [InlineData("Gestures.SwipeHandler(turn)")]
    public void A_script_turns_by_swiping_and_zooms_by_pinching_until_it_stops_listening(string handler)
    {
        State.DoString(
            $"""
            yaw, distance, Gestures = 0, 10, Touching.Gestures.TouchManager
            function turn(gesture) yaw = yaw + gesture.DeltaPosition.x * 0.2 end
            Gestures.OnSwipe = Gestures.OnSwipe + {handler}
            Gestures.OnPinch = Gestures.OnPinch + function(gesture) distance = distance - gesture.DeltaPinch * 0.02 end
            """
        );
        Touch(1, 100, TouchPhase.Began);
        Touch(1, 150, TouchPhase.Moved);
        Touch(1, 200, TouchPhase.Moved);
        // The handler text runs again here, so its second case removes a newly made SwipeHandler,
        // which must count as equal to the first.
        State.DoString($"Gestures.OnSwipe = Gestures.OnSwipe - {handler}");
        Touch(1, 300, TouchPhase.Moved);
        Touch(2, 400, TouchPhase.Began);
        Touch(2, 500, TouchPhase.Moved);
        // Only one of the two moves by 50 counts: 50 * 0.2 = 10. The fingers part from 100 to 200:
        // 10 - 100 * 0.02 = 8.
        State.DoString("assert(yaw == 10 and distance == 8, yaw .. ' ' .. distance)");
    }
}
