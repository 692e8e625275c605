using Stage;
using Stage.Graphics;

namespace Client.Tests;

/// <summary>The example of docs/content/effects.md, in the real program.</summary>
public class ScriptedEffectTests()
    : GameTest(
        (
            "Eye.template.json",
            """
            { "name": "GameCamera", "Camera": {}, "CameraData": { "PostProcessing": true },
              "Volume": { "SharedProfile": "effects/CameraEffects" } }
            """
        )
    )
{
    [Fact]
    public void Scripts_switch_effects_and_get_an_error_for_a_number_at_a_typed_position()
    {
        StartGame();
        Lua["camera"] = StageObject.Instantiate(PackagedResources.Load<SceneObject>("Eye")!).GetComponent<Camera>();
        Lua.DoString(
            """
            local effects, kinds = PostProcessingX.PostProcessingXController.Instance, PostProcessingX.EImageEffectType
            effects:Enable(camera, kinds.VignetteX, 0.4)
            effects:Enable(camera, kinds.GaussianBlurX)
            local burn = camera.Owner:AddComponent(typeof(StageStandardAssets.ImageEffects.BurnEffect))
            burn:ShowHide(function() print("> covered") end)

            print("> " .. tostring(effects:Enable(nil, kinds.VignetteX, 0.4)))
            print("> " .. tostring(pcall(effects.Enable, effects, camera, kinds.LensDistortionBlurX, 0.5)))
            """
        );
        StepUntil(() => Heard.Contains("covered"));
        Assert.Equal(["StartUp", "false", "false", "covered"], Heard);
        Assert.Equal(0.4f, Host.Graphics.Volumes.Get<Vignette>().Intensity.Value);
        Assert.Equal(16f, Host.Graphics.Volumes.Get<OrxPostProcess.GaussianBlur3>().Downscaling.Value);
    }
}
