/*
 * Compares a rendered picture of ground warnings with a reference, to show that the shapes follow
 * uneven terrain. The constructor supplies a hilly terrain, a scene with camera, sun and land, and
 * an action with six warnings that start together: one with no shape named, one ring, two sectors
 * and two rectangles. The land is shifted by half its 64 width, so its middle lies under the
 * origin, around which the warnings are placed. The test loads archives, clears the start screen,
 * plays the action and takes the shot partway through.
 */
using Stage;
using Stage.UI;
using VQEngine.Logger;

namespace Client.Tests;

/// <summary>Every warning shape, half filled, on a hillside.</summary>
public sealed class WarningDrawnTests()
    : ActionTest(
        (480, 270),
        (
            "Hill.asset.json",
            """
            { "class": "TerrainData", "Size": [64, 20, 64], "Cells": 64, "Noise": [0.5, 9],
              "Strokes": [{ "Hill": [40, 42], "Radius": 20, "Height": 4 }, { "Road": [[20, 26], [32, 32], [44, 30]], "Width": 3, "Layer": 1 }],
              "Layers": [{ "Color": "#6a9a4a" }, { "Color": "#d8c890" }] }
            """
        ),
        (
            "Hillside.template.json",
            """
            { "children": [
              { "name": "Eye", "SceneNode": { "LocalPosition": [0, 13, -13], "LocalRotation": [44, 0, 0] }, "Camera": { "FieldOfView": 42, "Depth": 9 }, "CameraData": {} },
              { "name": "Sun", "SceneNode": { "LocalRotation": [44, -48, 0] }, "Light": { "Type": "Directional", "Intensity": 1.5 }, "SceneLighting": {} },
              { "name": "Land", "layer": "Ground", "SceneNode": { "LocalPosition": [-32, -1, -32] },
                "Terrain": { "Data": "Hill" }, "TerrainCollider": { "Data": "Hill" } } ] }
            """
        ),
        Source(
            (
                "Marks",
                """ "TotalTime": 2 """,
                """
                { "CommandType": "Warning", "DurationTime": 1, "WarningOffset": [3.5, 0, -7], "WarningParam1": 6 },
                { "CommandType": "Warning", "DurationTime": 1, "WarningOffset": [3.5, 0, 6], "WarningShape": "RING", "WarningParam1": 7, "WarningParam2": 3 },
                { "CommandType": "Warning", "DurationTime": 1, "WarningOffset": [-3, 0, -2], "WarningShape": "SECTOR", "WarningParam1": 14, "WarningParam2": 50, "WarningAngle": 10 },
                { "CommandType": "Warning", "DurationTime": 1, "WarningOffset": [-3, 0, -6], "WarningShape": "SECTOR", "WarningParam1": 4, "WarningParam2": 270 },
                { "CommandType": "Warning", "DurationTime": 1, "WarningOffset": [-2, 0, 4.5], "WarningShape": "RECT", "WarningParam1": 7, "WarningParam2": 2, "WarningAngle": 90 },
                { "CommandType": "Warning", "DurationTime": 1, "WarningOffset": [-4.7, 0, 1], "WarningShape": "RECT", "WarningParam1": 2, "WarningParam2": 3, "WarningFillCenter": true }
                """
            )
        )
    )
{
    [Fact]
    public void Warnings_lie_on_sloping_ground()
    {
        // In archives, a shader with the name of its template would hide the template.
        Configure(Host.Options.Data, text => text.Replace("EnableUseBundle = false", "EnableUseBundle = true"));
        // The option has to be changed before this call, as the game reads its data when it
        // begins.
        Begin();
        foreach (Canvas canvas in StageObject.FindAll<Canvas>())
            canvas.Owner.SetActive(false); // The start screen would cover the scene.
        Spawn("Hillside");
        Lua.DoString("play 'Marks'");
        // The fill grows with time, so this frame count decides how full the shapes are in the
        // picture; another count, or another duration in the action, no longer matches the
        // reference.
        Frames(24);
        DrawnTest.AssertLooksLike("Warnings", Shot());
        // Errors that RoutineErrors recognises are tolerated. Any other fails the test, with its
        // own text as the message.
        Assert.All(Errors, error => Assert.True(RoutineErrors.Include(error), error));
    }
}
