/*
 * Checks the script methods that read and write positions, rotations, scales, parents, anchors and
 * colours as plain numbers or texts. The constructor builds a small family of objects as Lua
 * globals for each case. A case then runs a change, reads values back and compares them as one
 * text, or catches the error that a wrong call raises.
 */
using Stage;

namespace Scripts.Tests;

/// <summary>Scene objects and rectangles in plain numbers, as scripts move them.</summary>
public sealed class ShortcutTests : ApiTest
{
    /// <summary>
    /// The family is o, child and grandchild, one below the other; parents are given once as an
    /// object and once as a node. goneNode is taken before DestroyNow, so that cases can use both
    /// halves of a destroyed object. text counts its arguments with select('#'), which keeps a nil
    /// in the middle or at the end and prints it as "nil".
    /// </summary>
    public ShortcutTests() =>
        State.DoString(
            """
            o = Stage.SceneObject.New('o') t = o.Node
            child = Stage.SceneObject.New('child') child:SetParentLua(o)
            grandchild = Stage.SceneObject.New('grandchild') grandchild:parentLuaSet(child.Node)
            ui = Stage.SceneObject.New('ui', Stage.RectNode, Stage.CanvasGroup) r = ui.Node
            image = Stage.SceneObject.New('image'):AddComponent(VQ.UI.VQ_UIImage)
            gone = Stage.SceneObject.New('gone') goneNode = gone.Node gone:DestroyNow()
            function text(...) local all = { ... } for i = 1, select('#', ...) do all[i] = tostring(all[i]) end return table.concat(all, ' ') end
            """
        );

    /// <summary>
    /// One number sets all three axes of a position or scale. Rotation takes three angles, four
    /// quaternion parts, or nothing for no rotation. Scales multiply down the family: 2 times (3,
    /// 1, 1) reads 6 2 2. Destroyed or nil objects ignore changes and read as position 0 or scale
    /// 1. Translation follows the object's own axes, so after a quarter turn about y, 2 along z
    /// becomes 2 along x. Only the last call in a list gives all its results, hence the inner
    /// text(...) around each pair. Rounding hides float noise.
    /// </summary>
    [Theory]
    [InlineData("t:positionLuaSet(5)", "o:positionLuaGet()", "5 5 5")]
    [InlineData("o:localPositionLuaSet(1, 2, 3)", "t:localPositionLuaGet(nil, nil, nil)", "1 2 3")] // placeholders for results may stand or not
    [InlineData("o:rotationLuaSet(0, 0, 1, 0) o:rotationLuaSet()", "o:rotationLuaGet()", "0 0 0 1")]
    [InlineData("o:localRotationLuaSet(0, 0, 0, 0)", "t:localRotationLuaGet()", "0 0 0 0")]
    [InlineData(
        "o:rotationLuaSet(0, 90, 0)",
        "math.floor(o:eulerAnglesLuaGet() + 0.5), math.floor(select(2, o:eulerAnglesLuaGet()) + 0.5)",
        "0 90"
    )]
    [InlineData("o:localScaleLuaSet(2) child:localScaleLuaSet(3, 1, 1)", "child:lossyScaleLuaGet()", "6 2 2")]
    [InlineData("", "gone:localScaleLuaGet()", "1 1 1")]
    [InlineData("gone:positionLuaSet(1)", "goneNode:positionLuaGet()", "0 0 0")]
    [InlineData("", "gone:GetSiblingIndexLua(), gone:IsNil(), o:IsNil(), gone:GetChildLua(0)", "-1 true false nil")]
    [InlineData(
        "",
        "child:parentLuaGet() == o, grandchild:rootLuaGet() == o, o:GetChildLua(0) == child, grandchild:GetChildLua(4)",
        "true true true nil"
    )]
    [InlineData(
        "",
        "o:FindLua('child/grandchild') == grandchild, o:FindLua('x'), ui:FindLua('x', Stage.Camera), o:FindLua('child', Stage.SceneNode) == child.Node",
        "true nil nil true"
    )]
    [InlineData(
        "grandchild.Tag = 'Player'",
        "o:FindWithTagLua('Player') == true and select(2, o:FindWithTagLua('Player')) == grandchild, o:FindWithTagLua('x')",
        "true false nil"
    )]
    [InlineData("child.Layer = 1 o:layerLuaSet(5)", "o.Layer, child.Layer, grandchild.Layer", "5 1 0")] // a special layer keeps its own, with all below it
    [InlineData("ui:sizeDeltaLuaSet(100, 50)", "r:sizeDeltaLuaGet()", "100 50")]
    [InlineData("o:sizeDeltaLuaSet(100, 50)", "o:sizeDeltaLuaGet()", "0 0")]
    [InlineData("r:anchoredPositionLuaSet(7) r:anchoredPositionYLuaSet(2)", "ui:anchoredPosition3DLuaGet()", "7 2 0")]
    [InlineData(
        "r:SetAnchorPresets(3, 3)",
        "text(r:anchorMinLuaGet()), text(r:anchorMaxLuaGet()), text(r:pivotLuaGet())",
        "0 0 1 1 0 1"
    )]
    [InlineData(
        "r:SetAnchorPresets(7, -1)",
        "text(r:pivotLuaGet()), r:IsAnchorPresets(1, 1), r:IsAnchorPresets(1, 2)",
        "0.5 0.5 true false"
    )]
    [InlineData(
        "r:SetAnchorPresets(3, 0) r:SetAnchorVertical(2)",
        "text(r:anchorMinLuaGet()), text(r:anchorMaxLuaGet()), text(r:pivotLuaGet())",
        "0 0 1 0 0 0"
    )]
    [InlineData(
        "r:SetWidth(30) r:ResetZero(0, 0, t)",
        "r:GetWidth(), ui:parentLuaGet() == o, text(r:pivotLuaGet())",
        "0 true 0.5 0.5"
    )]
    [InlineData(
        "ui:HideByCanvasGroupLua() o:HideByCanvasGroupLua()",
        "ui:GetComponent(Stage.CanvasGroup).Alpha, o:GetComponent(Stage.CanvasGroup)",
        "0 nil"
    )]
    [InlineData("o:SetActiveLua(false) o:SetActiveLua(false)", "o.ActiveSelf, child.ActiveSelf", "false true")]
    [InlineData(
        "child:SetParentLua(nil) grandchild:parentLuaSet(goneNode)",
        "child:parentLuaGet(), grandchild:parentLuaGet()",
        "nil nil"
    )]
    [InlineData(
        "Stage.SceneObject.positionLuaSet(nil, 1)",
        "Stage.SceneObject.IsNil(nil), Stage.SceneNode.localScaleLuaGet(nil)",
        "true 1 1 1"
    )]
    [InlineData("r:localScaleLuaSet(2)", "r:localScaleLuaGet()", "2 2 2")]
    [InlineData("o:RotateLua(0, 90, 0) o:TranslateLua(0, 0, 2)", "math.floor(o:positionLuaGet() + 0.5)", "2")]
    [InlineData("image:SetHtmlColor('red')", "image:SetHtmlColor('#no'), image.Color.r, image.Color.a", "false 0 0")]
    [InlineData(
        "",
        "image:overrideSpriteLuaGet(), image:ChangeStateSprite(0, 'null'), image:ChangeStateSprite(0, 'Missing'), image:IsNil()",
        " false false false"
    )]
    public void Gives(string change, string read, string expected) =>
        Assert.Equal(expected, State.DoString<string>($"{change} return text({read})"));

    /// <summary>
    /// Two numbers are neither one value for all axes nor three, and a size is no scene node, so
    /// both calls are refused. SetDisplay raises an error on a destroyed object, unlike the number
    /// methods above, which ignore it. The messages are compared whole, so no script name or line
    /// may stand before them.
    /// </summary>
    [Theory]
    [InlineData("o:positionLuaSet(1, 2)", "invalid arguments to method: Stage.SceneObject.positionLuaSet")]
    [InlineData("t.positionLuaSet(r.SizeDelta, 1)", "invalid arguments to method: Stage.SceneNode.positionLuaSet")]
    [InlineData("gone:SetDisplay(true)", "The SceneObject is missing or was destroyed.")]
    public void Fails(string call, string message) =>
        Assert.Equal(message, State.DoString<string>($"return select(2, pcall(function() {call} end))"));

    /// <summary>
    /// The colour is set with a leading # in either case and read back without it, in capitals. A
    /// text that is no colour leaves the last one, FF8000, while an empty text sets white. The
    /// image's SetHtmlColor differs: after '#no' it returns false and its red and alpha read 0.
    /// </summary>
    [Fact]
    public void A_text_s_colour_travels_as_html()
    {
        State["label"] = new SceneObject("label", typeof(Stage.UI.Text)).GetComponent<Stage.UI.Text>();
        Assert.Equal(
            "FF8000 FF8000 FFFFFF",
            State.DoString<string>(
                """
                label:colorLuaSet('#ff8000') local a = label:colorLuaGet()
                label:colorLuaSet('no colour') local b = label:colorLuaGet()
                label:colorLuaSet('') return text(a, b, label:colorLuaGet())
                """
            )
        );
    }
}
