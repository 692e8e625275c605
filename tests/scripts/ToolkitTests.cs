/*
 * Checks from Lua that script code can use the toolkit's controls, touch input and tweens. One
 * test drives a joystick with hand-made pointer events and compares what the script's listeners
 * wrote down. The other is a table of small scripts: each sets something up and leaves a function
 * in the global result, then frames run, and the function's values are joined into one string and
 * compared. Both tests talk to the script through globals of the shared State, so these must be
 * set before the script runs.
 */
using Stage;
using Stage.UIEvents;
using Touching;

namespace Scripts.Tests;

/// <summary>Controls, texts, input and tweens as scripts use them.</summary>
public sealed class ToolkitTests : ApiTest
{
    /// <summary>
    /// The listeners append to the global table heard, so the joined string checks the order of the
    /// events as well as their values.
    /// </summary>
    [Fact]
    public void A_script_hears_a_stick_and_asks_for_it_by_name()
    {
        // The object's name is the key under which the script asks for the stick, so it must match
        // the text passed to GetStick.
        TouchStick stick = new SceneObject("Stick", typeof(RectNode)).AddComponent<TouchStick>();
        State.DoString(
            """
            heard = {}
            local stick = TouchHub.GetStick('Stick')
            stick.OnMoveStart:AddListener(function() heard[#heard + 1] = 'start' end)
            stick.OnMove:AddListener(function(value) heard[#heard + 1] = value.x .. ' ' .. TouchHub.GetAxis('Horizontal') end)
            stick.OnMoveEnd:AddListener(function() heard[#heard + 1] = 'end' end)
            """
        );
        // The finger lies 25 units to the right, which the expected text reads as 0.5, both in the
        // event's value and on the Horizontal axis.
        PointerEventData finger = new(null) { Position = new(25, 0) };
        stick.OnPointerDown(finger);
        // The expected text has exactly one move between start and end, so the number of frames
        // run here is part of the test.
        Frames(1);
        stick.OnPointerUp(finger);
        Assert.Equal("start 0.5 0.5 end", State.DoString<string>("return table.concat(heard, ' ')"));
    }

    /// <summary>
    /// Each script finds a rectangle <c>node</c> on the object <c>o</c>, and <c>add</c>, which gives it a component.
    /// What it leaves in <c>result</c> is called after 0.1 seconds.
    /// </summary>
    [Theory]
    [InlineData(
        """
            local t = node:TweenLocalPosition(V3(10, 7, 0), 0.2):SetOptions(Tweening.AxisConstraint.Y):SetEase(Tweening.Ease.Linear):SetId('walk')
            result = function() return node.LocalPosition.x, node.LocalPosition.y, t.ChangeValue.x, Tweening.Tweens.Kill('walk') end
            """,
        "5 0 10 1"
    )]
    [InlineData(
        """
            local value = 0
            local t = Tweening.Tweens.To(function() return value end, function(v) value = v end, 1, 9):ChangeValues(2, 4, 0.2):SetEase(Tweening.Ease.Linear)
            result = function() return value, t.StartValue end
            """,
        "3 2"
    )]
    [InlineData(
        """
            local done
            Tweening.Tweens.Sequence():Append(node:TweenSizeDelta(V2(1, 1), 0.04):ChangeEndValue(V2(8, 9)))
                :Join(add(Stage.UI.Image):TweenFade(0, 0.04)):OnComplete(function() done = true end)
            result = function() return node.SizeDelta.y, o:GetComponent(typeof(Stage.UI.Image)).Color.a, done end
            """,
        "9 0 true"
    )]
    [InlineData(
        """
            local passed = 0
            node:TweenPath({ V3(1, 0, 0), V3(1, 1, 0) }, 0.06):OnWaypoint(function(index) passed = passed + 1 end)
            result = function() return passed end
            """,
        "2"
    )]
    [InlineData(
        """
            local text = add(Stage.UI.Text)
            text.TextValue, text.FontStyle, text.HorizontalOverflow = 'hi', Stage.FontStyle.Bold, Stage.HorizontalWrap.Overflow
            result = function() return text.TextValue, text.FontStyle == Stage.FontStyle.Bold end
            """,
        "hi true"
    )]
    [InlineData(
        """
            local list, chosen = add(Stage.UI.Dropdown)
            list:AddOptions({ 'a', 'b' })
            list.OnValueChanged:AddListener(function(index) chosen = list.Options[index].Text end)
            list.Value = 5
            result = function() return chosen end
            """,
        "b"
    )]
    [InlineData(
        """
            local image, button = add(Stage.UI.Image), add(Stage.UI.Button)
            local colors = button.Colors
            colors.FadeDuration = 2
            button.Colors, image.Type = colors, Stage.UI.ImageType.Filled
            result = function() return button.Colors.FadeDuration, button.TargetGraphic == image end
            """,
        "2 true"
    )]
    [InlineData(
        """
            local field, heard = add(TextMesh.TextMeshInput)
            field.ContentType, field.CharacterLimit = Stage.UI.ContentKind.Pin, 2
            field.OnValueChanged:AddListener(function(text) heard = text end)
            field.TextValue = '1234'
            result = function() return heard, field.KeyboardType == Stage.ScreenKeyboardType.NumberPad end
            """,
        "12 true"
    )]
    [InlineData(
        """
            result = function()
                local touch = Stage.Input.GetTouch(0)
                return touch.Position.x, touch.Phase == Stage.TouchPhase.Stationary, Stage.Input.GetKey(Stage.KeyCode.Mouse0)
            end
            """,
        "30 true true"
    )]
    public void A_script_can(string script, string expected)
    {
        // Object and node become globals before the script is loaded, because the helpers and the
        // scripts look them up by name.
        SceneObject o = new("o", typeof(RectNode));
        (State["o"], State["node"]) = (o, o.Node);
        // The touch begins before the frames run, so the input script finds it stationary at x 30,
        // and also finds Mouse0 held down.
        Host.Input.FeedTouch(1, new(30, 40), TouchPhase.Began);
        // The helpers are global because the script is a separate chunk and could not see locals
        // of this one. V2 and V3 set the metatable, so plain tables pass as vectors.
        State.DoString(
            """
            function add(class) return o:AddComponent(typeof(class)) end
            function V2(x, y) return setmetatable({ x = x, y = y }, Vector2) end
            function V3(x, y, z) return setmetatable({ x = x, y = y, z = z }, Vector3) end
            """
        );
        State.DoString(script);
        // Five frames make the 0.1 seconds. A linear tween of 0.2 seconds is then halfway: x from
        // 0 to 10 stands at 5, and a value from 2 to 4 stands at 3. The tweens of 0.04 and 0.06
        // seconds have already ended.
        Frames(5);
        // The %g format drops trailing zeros and tiny rounding errors, so 5.0 compares as 5. A nil
        // among the results is not printed as such: ipairs stops there and the rest stays
        // unformatted.
        Assert.Equal(
            expected,
            State.DoString<string>(
                """
                local all = { result() }
                for i, v in ipairs(all) do all[i] = type(v) == 'number' and ('%g'):format(v) or tostring(v) end
                return table.concat(all, ' ')
                """
            )
        );
        // A script can return the right values and still have logged an error on the way, which
        // fails here.
        Assert.DoesNotContain(Log, line => line.Kind is LogKind.Error or LogKind.Exception);
    }
}
