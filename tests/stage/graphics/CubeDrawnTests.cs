using Stage;
using Stage.Graphics;

namespace Stage.Tests;

public sealed class CubeDrawnTests : FlatSceneTest
{
    private const string Sky = """
        #pragma shader "Test/Directions"
        #pragma pass Forward test=LessEqual write=0 cull=0
        #include "stage.glsl"
        uniform mat4 _ClipToWorld;
        VARY vec4 far;
        #ifdef VERTEX
        void main() { gl_Position = vec4(vertexPosition.xy, 1.0, 1.0); far = _ClipToWorld * gl_Position; }
        #else
        out vec4 color;
        void main() { color = vec4(ToLinear(normalize(far.xyz / far.w - _CameraPosition.xyz) * 0.5 + 0.5), 1.0); }
        #endif
        """;

    private readonly SceneMaterial shown = Written(
        "uniform samplerCube _Around;\nuniform vec4 _Direction;",
        "color = texture(_Around, _Direction.xyz);"
    );

    /// <summary>Its view, its projection and screen effects must not show on a cube.</summary>
    private static Camera AddPainter()
    {
        Volume effects = new SceneObject("Effects").AddComponent<Volume>();
        effects.SharedProfile = new();
        effects.SharedProfile.Add<ToneCurve>().Exposure.Override(-3);
        Camera painter = new SceneObject("Painter").AddComponent<Camera>();
        painter.Skybox = new(new Shader(Sky, "directions.glsl"));
        painter.Owner.AddComponent<CameraData>().PostProcessing = true;
        painter.CullingMask = 0;
        painter.Orthographic = true;
        painter.Node.Position = new(3, 2, 1);
        painter.Node.EulerAngles = new(20, 130, 40);
        return painter;
    }

    private void AssertShows(Vector3 direction)
    {
        shown.SetVector("_Direction", new(direction.X, direction.Y, direction.Z, 0));
        Vector3 color = (direction.Normalized + Vector3.One) * 0.5f;
        AssertNear(new Color(color.X, color.Y, color.Z), Middle(Shot()));
    }

    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, 4)]
    public void A_cube_shows_in_each_direction_what_lies_there(bool isLinear, int samples)
    {
        RenderTexture cube = new(64, 32, samples: samples, linear: isLinear, mipmaps: true) { IsCube = true };
        Assert.Equal((64, 6), (cube.Height, cube.LayerCount));
        AddPainter().TargetTexture = cube;
        AddCamera(Color.Black);
        AddQuad(shown, Vector3.Zero, 4);
        AssertNear(Color.White, Middle(Shot()));

        shown.SetTexture("_Around", cube);
        foreach (float side in (float[])[1, -1])
        {
            AssertShows(new(side, 0.5f, 0.2f));
            AssertShows(new(0.2f, side, 0.5f));
            AssertShows(new(0.5f, 0.2f, side));
        }
        Assert.True(cube.AutoMipmaps);
        AssertNoErrors();
    }

    [Fact]
    public void A_camera_draws_single_sides_on_request_and_keeps_its_own_view()
    {
        RenderTexture cube = new(16, 16) { IsCube = true };
        shown.SetTexture("_Around", cube);
        AddCamera(Color.Black);
        AddQuad(shown, Vector3.Zero, 4);
        Camera painter = AddPainter();
        painter.Enabled = false;
        Matrix4x4 view = painter.WorldToCamera * painter.Projection;

        painter.RenderCube(cube, 4);
        AssertShows(Vector3.Up);
        shown.SetVector("_Direction", new(1, 0, 0, 0));
        AssertNear(Color.Black, Middle(Shot()));
        Assert.Equal(view, painter.WorldToCamera * painter.Projection);
        Assert.Throws<ArgumentException>(() => painter.RenderCube(new(16, 16)));
        AssertNoErrors();
    }
}
