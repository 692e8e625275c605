/*
 * Runs short Lua scripts against UI controls and compares what they return, or the error they
 * raise, with the expected text. The constructor makes one control of each listed type on an
 * object of its own and hands it to the script state as a global. The theories' scripts then reach
 * the controls by those names alone, so a control used in a new row must first be listed there.
 * xUnit constructs the class again for each row, so each script meets freshly made controls.
 */
using LuaRuntime;
using Stage;
using VQ.UI;

namespace Scripts.Tests;

/// <summary>The members of controls that scripts reach in another form than the program does.</summary>
public sealed class ControlTests : ApiTest
{
    public ControlTests()
    {
        State["sprite"] = Sprite.Create(new Texture2D(4, 4), new(0, 0, 4, 4), default);
        // The global's name is the type's name without VQ_, while the object keeps the full name:
        // VQ_AreaCheck is reached as AreaCheck, yet its object's Name still reads VQ_AreaCheck.
        foreach (
            Type type in new[]
            {
                typeof(VQ_UIButton),
                typeof(VQ_Dropdown),
                typeof(VQ_AreaCheck),
                typeof(VQ_UICancelBoard),
                typeof(VQ_UISlider),
                typeof(VQ_UIText),
                typeof(GliderScale),
                typeof(TapwiseUntil),
                typeof(VQ_UILayerSetting),
                typeof(TarnFramework.UI.UIPennant),
                typeof(VQ.Chat.VQ_InfiniteScroll),
            }
        )
            State[type.Name.Replace("VQ_", "")] = new SceneObject(type.Name, typeof(RectNode)).AddComponent(type);
    }

    /// <summary>
    /// The script becomes the body of a function and tostring takes its first result, so numbers,
    /// booleans and enum members are compared as text. The Dropdown row adds two texts, then one
    /// sprite, then two texts with a single sprite: 2 + 1 + 2 = 5, so a shorter sprite list does
    /// not cut the options short. DistanceSqr gives 1 + 4 + 4 = 9, without a root.
    /// </summary>
    [Theory]
    [InlineData(
        "Dropdown:AddOptions({ 'a', 'b' }) Dropdown:AddOptions({ sprite }) Dropdown:AddOptions({ 'c', 'd' }, { sprite }) return Dropdown.Options.Count",
        "5"
    )]
    [InlineData(
        "return AreaCheck:rectTransform().Name .. UICancelBoard:rectTransform().Name",
        "VQ_AreaCheckVQ_UICancelBoard"
    )]
    [InlineData(
        "VQ.UI.VQ_UIButton.effectParticleSystem = {} return VQ.UI.VQ_UIButton.effectParticleSystem.Length",
        "0"
    )]
    [InlineData("UIButton:SetValid(false) return UIButton.Interactable", "false")]
    [InlineData(
        "local up = VQ.UI.VQ_UIButton.ButtonPointerEvent.New() UIButton.OnButtonPointerUp = up return UIButton.OnButtonPointerUp == up",
        "true"
    )]
    [InlineData("UISlider:SetValueWithText(2) return UISlider.Value", "1")]
    [InlineData(
        "UIText:Format('{0} of {1}', 2, 'x') UIText:colorLuaSet('#ff8800') return UIText.text .. UIText:colorLuaGet()",
        "2 of xFF8800"
    )]
    [InlineData("GliderScale.ease = Tweening.Ease.OutSine return GliderScale.ease", "OutSine")]
    [InlineData(
        "UILayerSetting.viewType = VQ.UI.VQ_UILayerSetting.ViewType.TIPS return UILayerSetting.viewType",
        "TIPS"
    )]
    [InlineData("InfiniteScroll.Type = 1 return InfiniteScroll.Type", "1")]
    [InlineData("TapwiseUntil:SetTapnestShowState(false) return TapwiseUntil:GetComponent('CanvasGroup').Alpha", "0")]
    [InlineData("return CanvasSorting.DistanceSqr({ x = 1, y = 2, z = 2 }, { x = 0, y = 0, z = 0 })", "9")]
    [InlineData("return select('#', InputConst.GetInputMouseScrollDelta(nil, nil))", "2")]
    [InlineData("return UIPennant:RemoveState()", "false")]
    public void A_script_can(string script, string answer) =>
        Assert.Equal(answer, State.DoString<string>($"return tostring((function() {script} end)())"));

    /// <summary>
    /// No pcall surrounds the script, so its error reaches C# as a LuaException. The class in the
    /// message need not be the object's own: SetState called on the UIPennant is reported under
    /// UIVellum, and AddState under the generic UIMultipleStateComponent, written with its type
    /// argument.
    /// </summary>
    [Theory]
    [InlineData("UIButton:SetValid()", "invalid arguments to method: VQ.UI.VQ_UIButton.SetValid")]
    [InlineData("UIPennant:SetState()", "invalid arguments to method: TarnFramework.UI.UIVellum.SetState")]
    [InlineData(
        "UIPennant:AddState()",
        "invalid arguments to method: TarnFramework.UI.UIMultipleStateComponent<TarnFramework.UI.VellumStateData>.AddState"
    )]
    [InlineData("VQ.UI.PassMaskEvent.New(1)", "invalid arguments to ctor method: VQ.UI.PassMaskEvent.New")]
    public void A_call_that_fits_no_form_names_the_class_as_scripts_know_it(string script, string error) =>
        Assert.Contains(error, Assert.Throws<LuaException>(() => State.DoString(script)).Message);
}
