using Stage;

namespace Stage.Tests;

/// <summary>
/// A base for tests that draw flat objects through an orthographic camera with ten pixels per unit and the origin at
/// pixel (160, 90).
/// </summary>
public abstract class FlatSceneTest(string? content = null) : DrawnTest(content: content)
{
    protected static Camera AddCamera(Color background)
    {
        Camera camera = new SceneObject("Camera").AddComponent<Camera>();
        camera.ClearFlags = CameraClear.SolidColor;
        camera.BackgroundColor = background;
        camera.Orthographic = true;
        camera.OrthographicSize = 9;
        camera.Node.Position = new(0, 0, -10);
        return camera;
    }

    protected static MeshRenderer AddQuad(SceneMaterial material, Vector3 at, float size)
    {
        SceneObject quad = new("Quad");
        quad.AddComponent<MeshFilter>().SharedMesh = Mesh.Quad(size, size);
        quad.Node.Position = at;
        MeshRenderer renderer = quad.AddComponent<MeshRenderer>();
        renderer.SharedMaterial = material;
        return renderer;
    }

    protected static SceneMaterial Unlit(Color color, Texture? texture = null) =>
        new(Shader.Find("Stage/Unlit")!) { Color = color, MainTexture = texture };

    /// <summary>
    /// Creates a material whose shader has these declarations and this fragment code, which sets <c>color</c> and may
    /// read <c>uv</c> and <c>_MainTex</c>.
    /// </summary>
    protected static SceneMaterial Written(string head, string fragment) =>
        new(
            new Shader(
                $$"""
                #pragma shader "Test/Written"
                #include "stage.glsl"
                VARY vec2 uv;
                uniform sampler2D _MainTex;
                {{head}}
                #ifdef VERTEX
                void main() { uv = vertexUv.xy; gl_Position = ToClip(WorldPosition(vertexPosition)); }
                #else
                layout(location = 0) out vec4 color;
                layout(location = 1) out vec4 second;
                void main() { {{fragment}} }
                #endif
                """,
                "written.glsl"
            )
        );

    protected static Color Middle(Texture2D shot) => shot.GetPixel(shot.Width / 2, shot.Height / 2);

    protected void AssertNoErrors() =>
        Assert.Empty(Log.Where(line => line.Kind is LogKind.Error or LogKind.Exception).Select(line => line.Text));
}
