/*
 * Checks that arrays of numbers and colours reach a shader, both from a JSON asset and from calls.
 * The shader reads the first and the last element of each array, so a wrong offset or length
 * changes the colour.
 */
using Stage;

namespace Stage.Tests;

public sealed class ShaderArrayDrawnTests() : FlatSceneTest(Content)
{
    private static readonly string Content = PackedContent.OfTexts(
        (
            "shaders/Arrays.glsl",
            """
            #pragma shader "Test/Arrays"
            #include "stage.glsl"
            uniform float _Shares[5];
            uniform vec4 _Tints[2];
            #ifdef VERTEX
            void main() { gl_Position = ToClip(WorldPosition(vertexPosition)); }
            #else
            out vec4 color;
            void main() { color = _Tints[1] * _Shares[4] + _Tints[0] * _Shares[0]; }
            #endif
            """
        ),
        (
            "Look.asset.json",
            """{ "class": "SceneMaterial", "Shader": "Test/Arrays", "_Shares": [0, 0, 0, 0, 1], "_Tints": ["red", "#00ff00"] }"""
        )
    );

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_shader_reads_arrays_of_numbers_and_colours(bool authored)
    {
        AddCamera(Color.Black);
        SceneMaterial material = authored
            ? PackagedResources.Load<SceneMaterial>("Look")!
            : new(Shader.Find("Test/Arrays")!);
        if (!authored)
        {
            material.SetColorArray("_Tints", [Color.Red, Color.Green]);
            // Set globally while the tints sit on the material, so one draw has to combine both
            // sources. Only element 4 is 1, which picks _Tints[1], green.
            Shader.SetGlobalFloatArray("_Shares", [0, 0, 0, 0, 1]);
        }
        AddQuad(material, default, 8);
        AssertNear(Color.Green, Middle(Shot()));
        // Element 0 now picks _Tints[0], red. Had element 4 kept its 1, the sum would be yellow.
        // The material's array also has to win over the global one.
        material.SetFloatArray("_Shares", [1]); // the rest is zero again
        AssertNear(Color.Red, Middle(Shot()));
    }
}
