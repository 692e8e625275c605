/*
 * Draws one large, still particle with a particle shader and compares pixels of the finished
 * picture. AddSquare emits the particle, Shot renders it, and the helpers of the base class read
 * and compare the colours. Materials, global tint and fog are set before the shot, because they
 * are read while drawing.
 */
using Stage;

namespace Stage.Tests;

public sealed class ParticleShaderTests : FlatSceneTest
{
    private static ParticleSystem AddSquare(SceneMaterial material, Color color)
    {
        ParticleSystem system = ParticleTests.Add();
        (system.Main.Size, system.Main.Color) = (8, color);
        system.GetComponent<Renderer>()!.SharedMaterial = material;
        system.Emit(1);
        return system;
    }

    /// <summary>
    /// Additive red on blue gives magenta, and in full fog it adds nothing, so blue remains. A tint
    /// of 0.216 is in linear light, which the sRGB curve turns into 128.
    /// </summary>
    [Theory]
    [InlineData("Blended", 1f, false, 255, 0, 0)]
    [InlineData("Additive", 1f, false, 255, 0, 255)]
    [InlineData("Blended", 0.216f, false, 128, 0, 0)]
    [InlineData("Blended", 1f, true, 0, 255, 0)]
    [InlineData("Additive", 1f, true, 0, 0, 255)]
    public void Red_particles_before_blue_take_the_effect_tint_and_green_fog(
        string shader,
        float tint,
        bool fog,
        byte r,
        byte g,
        byte b
    )
    {
        AddCamera(Color.Blue);
        AddSquare(new(Shader.Find("Particles/" + shader)!) { MainTexture = Texture2D.White }, Color.Red);
        Shader.SetGlobalVector("_GlobalEffectColor", new(tint, tint, tint, 1));
        (RenderSettings.FogColor, RenderSettings.FogEndDistance) = (Color.Green, 2);
        RenderSettings.Fog = fog;
        AssertNear(new(r, g, b, 255), Middle(Shot()));
    }

    [Fact]
    public void Custom_data_reaches_the_shader()
    {
        AddCamera(Color.Black);
        const string code = """
            #pragma shader "Test/CustomData"
            #include "stage.glsl"
            VARY vec4 data;
            #ifdef VERTEX
            void main() { data = vec4(vertexUv2.xy, vertexUv3.x, 1.0); gl_Position = ToClip(vertexPosition); }
            #else
            out vec4 color;
            void main() { color = data; }
            #endif
            """;
        ParticleSystem system = AddSquare(new(new Shader(code, "custom.glsl")), Color.White);
        // Custom1 fills the x and y of vertexUv2 and Custom2 the x of vertexUv3, so the colour is
        // (0, 1, 1), which is cyan.
        system.CustomData = new() { Custom1 = [0, 1], Custom2 = [1] };
        system.GetComponent<ParticleRenderer>()!.SendsCustomData = true;
        AssertNear(Color.Cyan, Middle(Shot()));
    }

    [Fact]
    public void Below_an_overlay_canvas_particles_are_drawn_in_pixels_without_a_camera_or_the_effect_tint()
    {
        SceneObject canvas = new("Canvas", typeof(RectNode), typeof(Canvas));
        ParticleSystem system = AddSquare(
            new(Shader.Find("Particles/Blended")!) { MainTexture = Texture2D.White },
            Color.Gray
        );
        system.Node.SetParent(canvas.Node, false);
        system.Node.LocalPosition = new(40, 0, 0);
        Shader.SetGlobalVector("_GlobalEffectColor", Vector4.Zero);
        Texture2D shot = Shot();
        // With the canvas centred at x = 160, the square of 8 pixels spans 196 to 204, so 202 lies
        // inside it and 206 outside.
        AssertNear(Color.Gray, shot.GetPixel(202, 90));
        AssertNear(Color.Black, shot.GetPixel(206, 90));
    }
}
